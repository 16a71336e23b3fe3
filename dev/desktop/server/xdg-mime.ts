import { mkdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { app } from '../electron/core/app/app';

/**
 * Apps on Linux ask `xdg-mime` which app opens a link, and tell it. On this desktop it is a program
 * of ours that knows what Electron's own operations and the controls know.
 */
export function provideXdgMime(programs: string): void {
  const schemes = path.join(programs, 'schemes');
  mkdirSync(programs, { recursive: true });
  app.claims.schemes.shareThrough(schemes);
  writeFileSync(
    path.join(programs, 'xdg-mime'),
    `#!/bin/sh
schemes=$(dirname "$0")/schemes
case "$1" in
  query) cat "$schemes/\${3#*/}" 2>/dev/null ;;
  default) printf '%s\\n' "$2" > "$schemes/\${3#*/}" ;;
esac
exit 0
`,
    { mode: 0o755 },
  );
}
