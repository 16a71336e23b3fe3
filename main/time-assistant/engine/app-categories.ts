import { classifyAppCategory } from '@common/time-assistant/catalogue/apps';
import type { ActivityCategory, ActivitySession } from '@common/time-assistant/records/activity';

/** A day asks for the same few apps thousands of times, and the catalogue is long. */
const known = new Map<string, ActivityCategory>();

export function appCategory(appId: string): ActivityCategory {
  const category = known.get(appId) ?? classifyAppCategory(appId);
  known.set(appId, category);
  return category;
}

/** What somebody did in a session, as far as its app and site tell. */
export const categoryOf = ({
  appId,
  urlBucket,
}: Pick<ActivitySession, 'appId' | 'urlBucket'>): ActivityCategory =>
  urlBucket ? classifyAppCategory(appId, urlBucket) : appCategory(appId);
