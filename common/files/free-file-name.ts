/**
 * The name, or "<name> (1)<extension>", "(2)" and so on, for a file that must not replace another.
 * Names from outside count as bare names: what looks like a folder in them is left out.
 */
export function freeFileName(suggested: string, isTaken: (name: string) => boolean): string {
  const name = bareFileName(suggested);
  if (!isTaken(name)) return name;
  // A name that only begins with a dot has no extension.
  const dot = name.lastIndexOf('.');
  const end = dot > 0 ? dot : name.length;
  for (let number = 1; ; number++) {
    const numbered = `${name.slice(0, end)} (${number})${name.slice(end)}`;
    if (!isTaken(numbered)) return numbered;
  }
}

function bareFileName(suggested: string): string {
  const name = suggested.split(/[/\\]/).at(-1) ?? '';
  return /^[.\s]*$/.test(name) ? 'Download' : name;
}
