import { normalizeAppId } from '../catalogue/apps';
import { FRIENDLY_NAMES } from '../catalogue/friendly-names';
import { cleanText } from './clean-text';

/** Apps that somebody listed, by whichever name: "Word" and "winword.exe" are both Microsoft Word. */
export class AppList {
  readonly ids: ReadonlySet<string>;

  constructor(names: Iterable<unknown> | null | undefined) {
    this.ids = new Set([...(names ?? [])].map(cleanText).flatMap(idsOf));
  }

  has(appName: string, processPath = ''): boolean {
    const names = [appName, programOf(processPath)].map(cleanText);
    return names.flatMap(idsOf).some((id) => this.ids.has(id));
  }
}

/** Only the whole name counts: "Code Blocks" isn't Visual Studio Code, though it begins like "Code". */
function idsOf(name: string): string[] {
  if (!name) return [];
  const id = normalizeAppId(name);
  const knownName = FRIENDLY_NAMES.get(id);
  return knownName ? [id, normalizeAppId(knownName)] : [id];
}

export const programOf = (path: string): string => path.split(/[/\\]/).at(-1) ?? '';
