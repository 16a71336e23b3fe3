/** The keys that write a sign with AltGr where people write these languages. */
const KEYS: Readonly<Record<string, string>> = {
  pl: 'ACELNOSXZ',
  ro: 'AIQST',
  lv: 'ACEGIKLNSUZ',
  et: 'SZ',
  tr: 'EQT',
  // As in "}" and "@".
  ...Object.fromEntries(['cs', 'sk', 'hu', 'hr', 'sl', 'bs', 'sr'].map((one) => [one, 'BFGNQVW'])),
};

/**
 * Windows can't tell AltGr from Ctrl and Alt: a shortcut with both would open its window in place of an
 * "ł", whatever app somebody writes in.
 */
export function writesSign(accelerator: string, languages: readonly string[]): boolean {
  const [, key] =
    /^(?:CommandOrControl|CmdOrCtrl|Control|Ctrl)\+(?:Shift\+)?Alt\+([A-Z])$/i.exec(accelerator) ??
    [];
  return (
    key !== undefined && languages.some((language) => KEYS[language.slice(0, 2)]?.includes(key))
  );
}
