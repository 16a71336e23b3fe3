interface TitlePattern {
  name: string;
  matches(title: string, appId: string, domain: string): boolean;
  extract(title: string): string | null;
}

const DASH = '[-–—]';
/** Not the long one. */
const SHORT_DASH = '[-–]';

/** The blanks before it are left: a search that may begin with any takes several times as long. */
const endingOf = (separator: string, name: string): RegExp =>
  new RegExp(`${separator}\\s*(?:${name})\\s*$`, 'i');

const splitAt = (title: string, separator: RegExp): string[] => title.split(separator);
const DASHES = /\s*[-–—]\s*/;

/** A site that puts its name behind the page's. */
function withEnding(
  name: string,
  separator: string,
  siteName: string,
  tidy: (title: string) => string | null = (title) => title,
): TitlePattern {
  const ending = endingOf(separator, siteName);
  return {
    name,
    matches: (title) => ending.test(title),
    extract: (title) => tidy(title.replace(ending, '').trimEnd()),
  };
}

/** An app that is known by its id, or a site that ends its titles so. */
function ofApp(
  name: string,
  separator: string,
  siteName: string,
  tidy: (title: string) => string | null,
): TitlePattern {
  const ending = endingOf(separator, siteName);
  const id = siteName.toLowerCase();
  return {
    name,
    matches: (title, appId) => appId.includes(id) || ending.test(title),
    extract: (title) => tidy(title.replace(ending, '').trimEnd()),
  };
}

const firstAt =
  (separator: RegExp) =>
  (title: string): string | null =>
    splitAt(title, separator)[0] ?? null;

const EDITOR_IDS = [
  ...['code', 'visual-studio-code', 'cursor', 'zed', 'windsurf', 'intellij', 'webstorm'],
  ...['phpstorm', 'pycharm', 'rubymine', 'goland', 'rider', 'clion', 'datagrip', 'fleet'],
  ...['rustrover', 'sublime-text', 'sublime_text', 'atom', 'nova', 'xcode', 'android-studio'],
];

function fileAndFolder(title: string): string | null {
  const parts = splitAt(title, /\s*[–—]\s*/).map((part) => part.trim());
  if (parts.length < 2) return null;
  return parts.length > 2 ? `${parts[0]} — ${parts[1]}` : (parts[0] ?? null);
}

function meetingName(title: string): string {
  const name = title.replace(/^\s*Zoom\s*[-–]\s*/i, '');
  return /^zoom(?: meeting)?$/i.test(name) ? 'Meeting' : name.trim() || 'Meeting';
}

const OTHER_SITES = [
  ...['GitHub', 'GitLab', 'Bitbucket', 'Jira', 'Linear', 'Notion', 'Slack', 'Figma', 'Asana'],
  ...['Trello', 'Confluence', 'monday\\.com', 'ClickUp', 'Basecamp', 'Shortcut', 'Height'],
  ...['Vercel', 'Netlify', 'Sentry', 'Datadog', 'Google Docs', 'Google Sheets', 'Google Slides'],
  ...['Stack Overflow', 'Medium', 'dev\\.to', 'Reddit', 'Wikipedia', 'YouTube', 'ChatGPT'],
  ...['Claude', 'Perplexity'],
].join('|');

/** How sites and apps write their titles. The first that reads one wins. */
export const TITLE_PATTERNS: readonly TitlePattern[] = [
  {
    name: 'github-pr',
    matches: (title) => /·.*\bPull Request\b.*#\d+/i.test(title),
    extract: (title) =>
      /^(.*?)\s+by\s+\S+\s*·\s*Pull Request/i.exec(title)?.[1] ??
      /^(.*?)\s*·\s*Pull Request/i.exec(title)?.[1] ??
      null,
  },
  {
    name: 'github-issue',
    matches: (title) => /·\s*Issue\s*#\d+/i.test(title),
    extract: (title) => /^(.*?)\s*·\s*Issue\s*#\d+/i.exec(title)?.[1] ?? null,
  },
  {
    name: 'github-repo',
    matches: (title, _appId, domain) => domain === 'github.com' || /·\s*GitHub\s*$/i.test(title),
    extract: (title) => firstAt(/\s*·\s*/)(title.replace(/\s*·\s*GitHub\s*$/i, '')),
  },
  {
    name: 'gitlab-mr',
    matches: (title) => /·\s*Merge requests?\s*·/i.test(title),
    extract: (title) =>
      /^(.*?)\s*·\s*Merge requests?/i.exec(title)?.[1]?.replace(/\s*\(!\d+\)\s*$/, '') ?? null,
  },
  {
    name: 'gitlab-issue',
    matches: (title) => /·\s*Issues?\s*·.*\bGitLab\b/i.test(title),
    extract: (title) =>
      /^(.*?)\s*·\s*Issues?/i.exec(title)?.[1]?.replace(/\s*\(#\d+\)\s*$/, '') ?? null,
  },
  withEnding('jira', SHORT_DASH, 'Jira', (title) =>
    title.replace(/^\s*\[?[A-Z]{2,10}-\d+\]?\s*/, ''),
  ),
  withEnding('linear', DASH, 'Linear', (title) => title.replace(/^\s*[A-Z]{2,10}-\d+\s*/, '')),
  withEnding('notion', DASH, 'Notion', (title) => splitAt(title, DASHES).slice(0, 2).join(' — ')),
  withEnding('confluence', DASH, 'Confluence', firstAt(DASHES)),
  ofApp('slack', SHORT_DASH, 'Slack', firstAt(/\s*\|\s*/)),
  withEnding('teams', '\\|', 'Microsoft Teams', firstAt(/\s*\|\s*/)),
  ofApp('discord', SHORT_DASH, 'Discord', (title) => title.replace(/^\s*#/, '')),
  ofApp('figma', DASH, 'Figma', firstAt(DASHES)),
  {
    name: 'ide',
    matches: (_title, appId) => EDITOR_IDS.some((id) => appId.includes(id)),
    extract: fileAndFolder,
  },
  withEnding('google-docs', SHORT_DASH, 'Google\\s+(?:Docs|Sheets|Slides|Forms)'),
  withEnding('ms-office', SHORT_DASH, 'Word|Excel|PowerPoint|OneNote'),
  ofApp('zoom', SHORT_DASH, 'Zoom', meetingName),
  withEnding('asana', SHORT_DASH, 'Asana'),
  withEnding('trello', '[-|]', 'Trello'),
  withEnding('clickup', '[-|]', 'ClickUp'),
  withEnding('basecamp', SHORT_DASH, 'Basecamp'),
  withEnding('youtube', SHORT_DASH, 'YouTube'),
  withEnding('stackoverflow', SHORT_DASH, 'Stack Overflow'),
  withEnding('generic-site-suffix', '[-–—·|]', OTHER_SITES),
];

/** Websites choose their titles, and the time that a pattern takes can grow with the cube of the length. */
export const LONGEST_TITLE = 500;

/** The page's or document's own name in a window title; null when nothing is known of its form. */
export function extractTitle(
  fullTitle: string | null | undefined,
  appId?: string | null,
  domain?: string | null,
): string | null {
  if (!fullTitle) return null;
  const title = fullTitle.slice(0, LONGEST_TITLE);
  for (const pattern of TITLE_PATTERNS) {
    if (!pattern.matches(title, appId ?? '', domain ?? '')) continue;
    const found = pattern.extract(title)?.trim();
    if (found) return found;
  }
  return null;
}
