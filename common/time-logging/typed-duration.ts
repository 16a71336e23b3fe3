import { parseDurationInput } from '../time/duration-text';
import { findDurationInText } from './find-duration-in-text';

/** Minutes of a text that is a duration and nothing else, in any way people write one; else 0. */
export function readTypedDuration(typed: string): number {
  // Japanese keyboards write wide digits, and a comma is the point of many languages.
  const text = typed.normalize('NFKC').trim().replace(',', '.');
  const found = findDurationInText(text);
  // Only a part of the text, as in "1h 30", would be another time.
  return parseDurationInput(found?.text === text ? found.normalized : text);
}
