import type { ActivityCategory } from './activity';

export interface ActivityLabel {
  title: string;
  source: 'ticket' | 'project' | 'keyword' | 'app_category' | 'fallback';
  ticketId?: string | null;
  projectName?: string | null;
}

export type Confidence = 'high' | 'medium' | 'low';

export type BackgroundType = 'meeting' | 'ai';

/** A meeting or AI app that keeps coming back while other apps are in front. */
export interface BackgroundSpan {
  type: BackgroundType;
  appName: string;
  appId: string;
  startTime: number;
  endTime: number;
  duration: number;
  sessionCount: number;
  activeTime: number;
}

export interface AppBreakdownEntry {
  appName: string;
  appId: string;
  duration: number;
  durationLabel: string;
  inferredDuration?: number;
  inferredLabel?: string;
  backgroundType?: BackgroundType;
}

export interface Interruption {
  appName: string;
  duration: number;
  windowTitle: string;
}

/** A run of sessions that belong to one piece of work. */
export interface WorkBlock {
  id: string;
  startTime: number;
  endTime: number;
  duration: number;
  date: string;
  accountUuid: string | null;
  category: ActivityCategory;
  label: ActivityLabel;
  confidence: Confidence;
  /** 0 to 1. */
  confidenceScore: number;
  sessionIds: string[];
  rawEventIds: string[];
  appBreakdown: AppBreakdownEntry[];
  interruptions: Interruption[];
  evidenceSummary: string;
  meetingSpan: BackgroundSpan | null;
  backgroundSpans: BackgroundSpan[];
  continuityId: string | null;
  crossesMidnight: boolean;
}
