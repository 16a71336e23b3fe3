import { friendlyAppName } from '@common/time-assistant/catalogue/apps';
import { formatTimeRange } from '@common/time-assistant/recorded-time';
import type { ActivitySession } from '@common/time-assistant/records/activity';
import { cleanDisplayTitle } from '@common/time-assistant/titles/display-title';
import { formatMinutes } from '@common/time/minutes-text';
import { computed, type ComputedRef } from 'vue';
import type { ActivitySegment, SegmentTooltip } from '../records';
import { PX_PER_MINUTE, type TimelineGeometry } from '../useTimelineGeometry';

const MINUTE_MS = 60_000;
/** Below it a session is a mere mark. */
const COMPACT_PX = 28;
const LEAST_PX = 4;

/** One for each of ten thousand sessions: what nobody has asked for isn't worked out. */
class SessionSegment implements ActivitySegment {
  readonly id: string;
  readonly appId: string;
  readonly isTentative: boolean;
  readonly isMicro: boolean;
  readonly height: number;
  readonly durationMs: number;

  constructor(
    private readonly session: ActivitySession,
    readonly appName: string,
    readonly y: number,
    height: number,
  ) {
    this.id = session.id;
    this.appId = session.appId;
    this.isTentative = session.isTentative;
    this.durationMs = session.duration;
    this.isMicro = (session.duration / MINUTE_MS) * PX_PER_MINUTE < COMPACT_PX;
    this.height = Math.max(height, this.isMicro ? LEAST_PX : COMPACT_PX);
  }

  get tooltip(): SegmentTooltip {
    const { windowTitle, appName, startTime, endTime, duration } = this.session;
    return {
      title: cleanDisplayTitle(windowTitle, appName) || appName,
      timeLabel: formatTimeRange(startTime, endTime),
      duration: durationText(duration),
      durationMs: duration,
    };
  }
}

function durationText(duration: number): string {
  if (!duration) return '';
  const seconds = Math.round(duration / 1000);
  return seconds < 60 ? `${seconds}s` : formatMinutes(duration / MINUTE_MS);
}

/** The day's sessions as the activity strip draws them. */
export function useActivitySegments(
  sessions: () => readonly ActivitySession[],
  { boxOf }: Pick<TimelineGeometry, 'boxOf'>,
): { activitySegments: ComputedRef<readonly ActivitySegment[]> } {
  const activitySegments = computed(() => {
    const names = new Map<string, string>();
    const nameOf = (rawName: string): string => {
      const name = names.get(rawName) ?? friendlyAppName(rawName);
      names.set(rawName, name);
      return name;
    };
    return sessions().map((session) => {
      const { startTime, endTime = startTime + session.duration } = session;
      const { top, height } = boxOf(startTime, endTime);
      return new SessionSegment(session, nameOf(session.appName), top, height);
    });
  });
  return { activitySegments };
}
