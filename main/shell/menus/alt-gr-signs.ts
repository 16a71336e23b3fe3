import { app } from 'electron';

/** The keys that write a sign with AltGr where people write these languages. */
const KEYS: Readonly<Record<string, string>> = {
  pl: 'ACELNOSXZ',
  ro: 'AIQST',
  lv: 'ACEGIKLNSUZ',
  et: 'SZ',
  tr: 'EQT',
  // As in "}" and "@".
  ...Object.fromEntries(
    ['cs', 'sk', 'hu', 'hr', 'sl', 'bs', 'sr', 'sq'].map((one) => [one, 'BFGNQVW']),
  ),
};

const WITH_ALT_GR = /^(?:CommandOrControl|CmdOrCtrl|Control|Ctrl)\+(?:Shift\+)?Alt\+([A-Z])$/i;

/**
 * Whether the person's keyboard writes a letter or sign with these keys. Windows can't tell AltGr from Ctrl
 * and Alt: a shortcut with both would open its window in place of an "ł", whatever app somebody writes in.
 */
export function writesSign(accelerator: string): boolean {
  const key = WITH_ALT_GR.exec(accelerator)?.[1]?.toUpperCase();
  if (process.platform !== 'win32' || !key) return false;
  return app
    .getPreferredSystemLanguages()
    .some((language) => KEYS[language.slice(0, 2)]?.includes(key));
}
