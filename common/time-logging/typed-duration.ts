import { parseDurationInput } from '../time/duration-text';
import { findDurationInText } from './find-duration-in-text';

/** As in 1 h 30 and 1:30 h. Within a longer text, the second number may belong to the next word. */
const HOURS_AND_MINUTES = /^(\d+)\s*(?::|h|hrs?|hours?)\s*(\d{0,2})\s*h?$/i;

/** As timers show and copy it. */
const WITH_SECONDS = /^(\d+):(\d\d):([0-5]\d)$/;

/** Minutes of a text that is a duration and nothing else, in any way people write one; else 0. */
export function readTypedDuration(typed: string): number {
  // Japanese keyboards write wide digits, and a comma is the point of many languages.
  const text = typed
    .normalize('NFKC')
    .trim()
    .replace(/(?<!\D),(?=\d)/, '.')
    .replace(/(?<=[a-z])\.$/i, '');
  const [, hours, minutes, seconds = 0] =
    HOURS_AND_MINUTES.exec(text) ?? WITH_SECONDS.exec(text) ?? [];
  if (hours) {
    return parseDurationInput(`${hours}:${Math.round(Number(minutes) + Number(seconds) / 60)}`);
  }
  const found = findDurationInText(text);
  // Only a part of the text, as in "2h 15 invoices", would be another time.
  return parseDurationInput(found?.text === text ? found.normalized : text);
}
