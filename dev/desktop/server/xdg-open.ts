import { existsSync, mkdirSync, readFileSync, watch, writeFileSync } from 'node:fs';
import path from 'node:path';
import { observeShellOutcomes, reportShellRequest } from '../electron/system/shell';

/**
 * Apps on Linux open files by starting `xdg-open`. On this desktop it is a program of ours that
 * writes down what it was given, so that a test can read it and the view can show it. Answers the function that ends the watch.
 */
export function provideXdgOpen(home: string): () => void {
  const folder = path.join(home, '.programs');
  const opened = path.join(folder, 'opened');
  const outcome = path.join(folder, 'outcome');
  mkdirSync(folder, { recursive: true });
  writeFileSync(opened, '');
  writeFileSync(outcome, 'succeed');
  writeFileSync(
    path.join(folder, 'xdg-open'),
    `#!/bin/sh
folder=$(dirname "$0")
printf '%s\\n' "$1" >> "$folder/opened"
case "$(cat "$folder/outcome")" in
  fail) exit 4 ;;
  never) exec sleep 3600 ;;
esac
`,
    { mode: 0o755 },
  );
  process.env.PATH = [folder, process.env.PATH].join(path.delimiter);

  let seen = 0;
  const watcher = watch(opened, { persistent: false }, () => {
    // A test may remove the home under the last event.
    if (!existsSync(opened)) return;
    const targets = readFileSync(opened, 'utf8').split('\n').slice(0, -1);
    for (const target of targets.slice(seen)) reportShellRequest('xdg-open', target);
    seen = targets.length;
  });
  observeShellOutcomes((action, next) => {
    if (action === 'xdg-open') writeFileSync(outcome, next);
  });
  return () => watcher.close();
}
