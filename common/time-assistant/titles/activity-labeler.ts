import { categoryLabel, classifyAppCategory } from '../catalogue/apps';
import type { ActivityCategory, ActivitySession } from '../records/activity';
import type { ActivityLabel } from '../records/work-blocks';
import { sessionDuration } from '../recorded-time';
import { cleanDisplayTitle } from './display-title';

type LabelledSession = Pick<
  ActivitySession,
  'windowTitle' | 'appName' | 'appId' | 'urlBucket' | 'duration' | 'startTime' | 'endTime'
>;

interface Labelled {
  label: ActivityLabel;
  category: ActivityCategory;
}

/** Kinds of work with the words that reveal them. */
const KEYWORDS: readonly (readonly [keyword: string, words: string])[] = [
  ['fix', 'fix|bug|debug|patch|hotfix'],
  ['review', 'review|pr|pull request|merge request|code review'],
  ['design', 'design|mockup|wireframe|prototype'],
  ['research', 'research|explore|investigate|study'],
  ['meeting', 'meeting|standup|retro|planning|sync|1:1|one-on-one'],
  ['testing', 'test|spec|jest|mocha|cypress'],
  ['deploy', 'deploy|release|ci|cd|pipeline|build'],
  ['docs', 'doc|documentation|readme|wiki'],
];

/** Letters of every language: "Präsentation" holds no "pr". */
const LETTER = '[\\p{L}\\p{M}\\p{N}_]';

/** A word that an ellipsis cuts off says nothing. */
const KEYWORD_PATTERNS = KEYWORDS.map(
  ([keyword, words]) =>
    [keyword, new RegExp(`(?<!${LETTER})(?:${words})(?!${LETTER}|…|\\.\\.\\.)`, 'iu')] as const,
);

const EDITOR_IDS = [
  ...['code', 'visual-studio-code', 'cursor', 'intellij-idea', 'webstorm', 'phpstorm', 'pycharm'],
  ...['rubymine', 'goland', 'xcode', 'android-studio', 'sublime-text', 'zed', 'windsurf', 'rider'],
  ...['clion', 'fleet', 'rustrover', 'nova'],
];
const TERMINAL_IDS = [
  ...['terminal', 'iterm2', 'iterm', 'warp', 'hyper', 'alacritty', 'kitty', 'wezterm'],
  ...['windows-terminal', 'wt', 'powershell'],
];

const LONGEST_PROJECT_NAME = 60;

/** An issue's key, as trackers write it. */
export const ISSUE_KEY = /(?<!\w)[A-Z]{2,10}-\d{1,6}(?!\w)/;
const TICKETS = [ISSUE_KEY, /(?<=^|\s)#\d{2,6}(?!\w)/, /(?<!\w)sc-\d{3,6}(?!\w)/i];

export function ticketIdIn(title: string): string | null {
  for (const pattern of TICKETS) {
    const found = pattern.exec(title);
    if (found) return found[0];
  }
  return null;
}

const isOneOf = (appId: string, ids: readonly string[]): boolean =>
  ids.some((id) => appId.includes(id));

/** The folder that an editor or a terminal shows in its title. */
export function projectInTitle(title: string, appId: string): string | null {
  if (!title) return null;
  const inEditor = isOneOf(appId, EDITOR_IDS) ? folderOfEditor(title) : null;
  if (inEditor) return inEditor;
  if (!isOneOf(appId, TERMINAL_IDS)) return null;
  return /(?:~\/|\/.*\/)([^/\s]+)\s*$/.exec(title)?.[1] ?? null;
}

function folderOfEditor(title: string): string | null {
  // Of two parts, the first names a file or a folder, the last the app.
  const parts = title.split(/\s[-–—]\s/);
  const folder = (parts.length > 2 ? parts[1] : parts.length === 2 ? parts[0] : '')?.trim() ?? '';
  const isName = folder !== '' && !/[/\\]/.test(folder) && folder.length < LONGEST_PROJECT_NAME;
  return isName ? folder : null;
}

function ticketTitle(session: LabelledSession, ticketId: string): string {
  const { windowTitle, appName, appId, urlBucket } = session;
  const title = cleanDisplayTitle(windowTitle, appName, appId, urlBucket);
  return title.length > 1 && title !== ticketId ? title : ticketId;
}

/** Names one stretch of activity. */
export function labelSession(session: LabelledSession): Labelled {
  const { windowTitle, appName, appId, urlBucket } = session;
  const category = classifyAppCategory(appId, urlBucket);
  const named = (label: ActivityLabel): Labelled => ({ label, category });

  const ticketId = ticketIdIn(windowTitle);
  if (ticketId) return named({ title: ticketTitle(session, ticketId), source: 'ticket', ticketId });
  const projectName = projectInTitle(windowTitle, appId);
  if (projectName) return named({ title: projectName, source: 'project', projectName });
  const keyword = KEYWORD_PATTERNS.find(([, pattern]) => pattern.test(windowTitle))?.[0];
  if (keyword) return named({ title: `${keyword} — ${appName}`, source: 'keyword' });
  return named({ title: appName, source: 'fallback' });
}

interface Candidate {
  key: string;
  title: string;
  duration: number;
}

/** The candidate that took most time; of equals, the first one met. */
function bestByDuration(candidates: readonly Candidate[]): Candidate | null {
  const sums = new Map<string, Candidate>();
  for (const candidate of candidates) {
    const sum = sums.get(candidate.key);
    if (sum) sum.duration += candidate.duration;
    else sums.set(candidate.key, { ...candidate });
  }
  return [...sums.values()].reduce<Candidate | null>(
    (best, sum) => (best && best.duration >= sum.duration ? best : sum),
    null,
  );
}

/** Names a run of sessions by what took most of its time. */
export function labelWorkBlock(
  sessions: readonly LabelledSession[],
  dominantAppId: string,
): Labelled {
  const total = sessions.reduce((sum, session) => sum + sessionDuration(session), 0);
  const category = classifyAppCategory(dominantAppId);
  const ofDominant = sessions.filter(({ appId }) => appId === dominantAppId);
  const focus = ofDominant.length > 0 ? ofDominant : sessions;
  const shareOf = (candidate: Candidate | null): number =>
    candidate && total > 0 ? candidate.duration / total : 0;
  const named = (label: ActivityLabel): Labelled => ({ label, category });

  const ticket = bestByDuration(
    sessions.flatMap((session) => {
      const key = ticketIdIn(session.windowTitle);
      const duration = sessionDuration(session);
      return key ? [{ key, title: ticketTitle(session, key), duration }] : [];
    }),
  );
  const project = bestByDuration(
    focus.flatMap((session) => {
      const key = projectInTitle(session.windowTitle, session.appId);
      return key ? [{ key, title: key, duration: sessionDuration(session) }] : [];
    }),
  );
  const likelyKeyword = bestByDuration(
    focus.flatMap((session) =>
      KEYWORD_PATTERNS.filter(([, pattern]) => pattern.test(session.windowTitle)).map(([key]) => ({
        key,
        title: key,
        duration: sessionDuration(session),
      })),
    ),
  );
  const keyword = shareOf(likelyKeyword) >= 0.15 ? likelyKeyword?.key : null;
  const ticketId = ticket?.key ?? null;
  const projectName = project?.key ?? null;

  if (ticket && shareOf(ticket) >= 0.25) {
    return named({ title: ticket.title, source: 'ticket', ticketId, projectName });
  }
  if (projectName && shareOf(project) >= 0.25) {
    const title = keyword ? `${keyword} — ${projectName}` : projectName;
    return named({ title, source: 'project', projectName, ticketId });
  }
  const dominantName = ofDominant[0]?.appName;
  if (keyword) {
    const title = `${keyword} — ${dominantName || dominantAppId}`;
    return named({ title, source: 'keyword', ticketId });
  }
  if (ticket && shareOf(ticket) >= 0.1) {
    return named({ title: ticket.title, source: 'ticket', ticketId, projectName: null });
  }
  const appName = dominantName || sessions[0]?.appName || 'Unknown';
  return named({ title: `${categoryLabel(category)} — ${appName}`, source: 'app_category' });
}
