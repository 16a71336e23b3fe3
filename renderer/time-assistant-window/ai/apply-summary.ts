export const AI_SUMMARY_TOOLTIP =
  "Write a summary with AI. Sends this suggestion's time range, apps, window titles and durations to your Lumivane site's AI";

/** The description with the AI's summary; an empty one changes nothing. */
export function applySummary(
  description: string,
  summary: string,
  mode: 'replace' | 'append' = 'replace',
): string {
  const added = summary.trim();
  if (!added) return description;
  const before = mode === 'replace' ? '' : description.trimEnd();
  return before ? `${before}\n${added}` : added;
}
