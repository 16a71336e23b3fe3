import fs from 'node:fs';

type Call = (...args: unknown[]) => unknown;

/**
 * Kills this process at its `last` change of the disk: before a rename, a copy or a removal, and in
 * the middle of a text.
 */
export async function dieAtChange(last: number): Promise<void> {
  let changes = 0;
  const isLast = (): boolean => (changes += 1) === last;
  const die = (): void => void process.kill(process.pid, 'SIGKILL');

  const wrap = (owner: object, name: string, writeHalf?: Call): void => {
    const functions = owner as Record<string, Call>;
    const original = functions[name];
    if (!original) throw new Error(`There is no ${name}`);
    functions[name] = function (this: unknown, ...args) {
      if (isLast()) {
        writeHalf?.apply(this, args);
        die();
      }
      return original.apply(this, args);
    };
  };

  const { appendFileSync, writeFileSync } = fs;
  const writeHalf: Call = (path, text) =>
    appendFileSync(path as string, (text as string | Buffer).slice(0, (text as string).length / 2));
  for (const name of ['rename', 'rm', 'copyFile', 'mkdir', 'link']) wrap(fs.promises, name);
  for (const name of ['appendFile', 'writeFile']) wrap(fs.promises, name, writeHalf);
  for (const name of ['renameSync', 'rmSync', 'mkdirSync']) wrap(fs, name);
  wrap(fs, 'writeFileSync', writeHalf);
  wrap(fs, 'copyFileSync', (from, to) => {
    const text = fs.readFileSync(from as string);
    writeFileSync(to as string, text.subarray(0, text.length / 2));
  });

  const anyFile = await fs.promises.open(process.execPath);
  const handles: object = Object.getPrototypeOf(anyFile);
  await anyFile.close();
  wrap(handles, 'writeFile', function (this: { fd: number }, text) {
    writeHalf(this.fd, text);
  } as Call);
}
