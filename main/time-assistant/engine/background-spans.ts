import type { ActivitySession } from '@common/time-assistant/records/activity';
import type { BackgroundSpan, BackgroundType } from '@common/time-assistant/records/work-blocks';

import { appCategory, categoryOf } from './app-categories';

const LEAST_SESSIONS = 3;
const LEAST_SPAN_MS: Readonly<Record<BackgroundType, number>> = { meeting: 900_000, ai: 600_000 };

interface Gathered {
  type: BackgroundType;
  /** Null when the app itself is the meeting or the assistant. */
  host: string | null;
  sessions: ActivitySession[];
}

/** Meetings and assistants that keep coming back while other apps are in front. */
export function detectBackgroundSpans(sessions: readonly ActivitySession[]): BackgroundSpan[] {
  const byKey = new Map<string, Gathered>();
  for (const session of sessions) {
    const found = backgroundOf(session);
    if (!found) continue;
    const key = found.host ?? session.appId;
    const gathered = byKey.get(key);
    if (gathered) gathered.sessions.push(session);
    else byKey.set(key, { ...found, sessions: [session] });
  }
  return [...byKey.values()].flatMap(spanOf);
}

function backgroundOf({
  appId,
  urlBucket,
}: ActivitySession): { type: BackgroundType; host: string | null } | null {
  const ofApp = appCategory(appId);
  if (isBackground(ofApp)) return { type: ofApp, host: null };
  const ofSite = urlBucket ? categoryOf({ appId, urlBucket }) : null;
  return isBackground(ofSite) ? { type: ofSite, host: urlBucket } : null;
}

const isBackground = (category: string | null): category is BackgroundType =>
  category === 'meeting' || category === 'ai';

function spanOf({ type, host, sessions }: Gathered): BackgroundSpan[] {
  const [first, last] = [sessions[0], sessions.at(-1)];
  if (!first || !last || sessions.length < LEAST_SESSIONS) return [];
  const duration = last.endTime - first.startTime;
  if (duration < LEAST_SPAN_MS[type]) return [];
  return [
    {
      type,
      appName: host ? host.replace(/^(?:www|app|chat|us\d+web)\./, '') : first.appName,
      appId: first.appId,
      startTime: first.startTime,
      endTime: last.endTime,
      duration,
      sessionCount: sessions.length,
      activeTime: sessions.reduce((sum, session) => sum + session.duration, 0),
    },
  ];
}
