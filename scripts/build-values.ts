// Gives `npm run package` the values of its build. Only what is imported after this file sees them.
import { messageOf } from '@common/errors/message-of';
import { isRecord } from '@common/values/is-record';
import { readFileSync } from 'node:fs';

const file = process.env.LUMIVANE_BUILD;

if (file) {
  try {
    const text = readFileSync(file, 'utf8');
    const values: unknown = JSON.parse(text);
    if (!isRecord(values)) throw new Error('it holds no object');
    globalThis.LUMIVANE_BUILD = text;
    // It takes the values when it loads.
    const { BUILD_DEFAULTS } = await import('@common/build-config');
    const stranger = findStranger(values, BUILD_DEFAULTS);
    if (stranger) throw new Error(`"${stranger}" doesn't match common/build-config.ts`);
    const missing = findMissing(values, BUILD_DEFAULTS);
    if (missing.length) throw new Error(`it lacks ${missing.join(', ')} of common/build-config.ts`);
  } catch (error) {
    console.error(
      `Correct the file that LUMIVANE_BUILD names and run the command again: ${messageOf(error)}`,
    );
    process.exit(1);
  }
}

/** A misspelled name would leave its default in the installers, where nobody looks for it. */
function findStranger(
  values: Record<string, unknown>,
  defaults: Record<string, unknown>,
): string | undefined {
  for (const [name, value] of Object.entries(values)) {
    const model = defaults[name];
    if (isRecord(value) && isRecord(model)) {
      const inner = findStranger(value, model);
      if (inner) return inner;
    } else if (typeof value !== typeof model || Array.isArray(value) !== Array.isArray(model)) {
      return name;
    } else if (model && hasScheme(value) !== hasScheme(model)) {
      return name;
    }
  }
  return undefined;
}

function hasScheme(value: unknown): boolean {
  return String(value).includes('://');
}

/** Nobody would notice an address that is left out, until no installed app hears of the next update. */
function findMissing(values: Record<string, unknown>, defaults: Record<string, unknown>): string[] {
  return Object.entries(defaults).flatMap(([name, model]) => {
    const value = values[name];
    if (isRecord(value) && isRecord(model)) return findMissing(value, model);
    return !value && String(model).includes('.example') ? [name] : [];
  });
}
