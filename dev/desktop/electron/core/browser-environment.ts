import { mkdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';

/**
 * A link to another app brings up a question of the browser's own. Nobody sees it here, and it keeps
 * all input from the tab. The browser asks nothing where it is that app itself: on Linux a program
 * tells it, here one that always says so.
 */
export function browserEnvironment(profile: string): NodeJS.ProcessEnv {
  const programs = path.join(profile, 'Programs');
  mkdirSync(programs, { recursive: true });
  writeFileSync(path.join(programs, 'xdg-settings'), '#!/bin/sh\necho yes\n', { mode: 0o755 });
  const { LC_ALL, LC_CTYPE, LANG } = process.env;
  const hasLocale = Boolean(LC_ALL || LC_CTYPE || LANG);
  return {
    ...process.env,
    // In many containers none is set, and downloads would lose the letters beyond ASCII in their names.
    ...(!hasLocale && { LC_ALL: 'C.UTF-8' }),
    PATH: [programs, process.env.PATH].join(path.delimiter),
  };
}
