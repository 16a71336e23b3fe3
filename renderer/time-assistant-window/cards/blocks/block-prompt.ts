import type { WorkBlock } from '@common/time-assistant/records/work-blocks';
import { formatTimeRange } from '@common/time-assistant/recorded-time';
import { formatDurationMs } from '@common/time/minutes-text';
import type { BlockAppDetails } from './block-apps';

const REQUEST =
  'You are helping me write a concise time-log entry for work I just did. Below is a raw breakdown of the apps, windows, and durations captured during this work block. Read it and write ONE short paragraph (2–3 sentences, ~40 words) in plain past-tense English describing what I worked on. Lead with the primary task, mention the key tools/files only when they add meaning, and group related sub-activities (e.g. "researched X across Chrome and Thunderbird"). Do not list every app, do not include timestamps or durations, do not use bullet points, and do not add a preamble like "Here is your summary". Output only the paragraph.';

type InferredApp = Pick<BlockAppDetails, 'appId' | 'inferredDuration' | 'backgroundType'>;

/** "On call 10:26 – 11:17 (40m)", for an app that ran beside the others; empty for one that didn't. */
export function inferredText(
  { appId, inferredDuration, backgroundType }: InferredApp,
  { backgroundSpans }: Pick<WorkBlock, 'backgroundSpans'>,
  separator = ' ',
): string {
  if (!inferredDuration) return '';
  const span = backgroundSpans.find((one) => one.appId === appId);
  const range = span ? formatTimeRange(span.startTime, span.endTime) : '';
  const name = backgroundType === 'meeting' ? 'On call' : 'Session';
  return `${name}${separator}${range} (${formatDurationMs(inferredDuration)})`;
}

/** Asks any AI to describe the block: for people who paste it there themselves. */
export function blockPrompt(
  block: WorkBlock,
  title: string,
  apps: readonly BlockAppDetails[],
): string {
  const { startTime, duration } = block;
  const range = formatTimeRange(startTime, startTime + duration);
  const lines = [REQUEST, '', '---', ''];
  lines.push(`Work block: ${title}`, `Time: ${range} (${formatDurationMs(duration)})`, '');
  for (const app of apps) {
    lines.push(`## ${app.appName} — ${formatDurationMs(app.duration)}`);
    if (app.startTime && app.endTime) lines.push(formatTimeRange(app.startTime, app.endTime));
    if (app.inferredDuration) lines.push(inferredText(app, block, ': '));
    lines.push(
      ...app.subItems.map((item) => `- ${item.title} (${formatDurationMs(item.duration)})`),
      '',
    );
  }
  return lines.join('\n').trim();
}
