import type { AfterPackContext } from 'electron-builder';
import { rename, writeFile } from 'node:fs/promises';
import path from 'node:path';

export const LINUX_PROGRAM = 'lumivane-desktop';
const ELECTRON_PROGRAM = `${LINUX_PROGRAM}-app`;

/**
 * Under Wayland, which Electron chooses before the app's own code runs, windows can neither be placed
 * nor kept on top.
 */
const START_SCRIPT = `#!/bin/sh
if [ -n "$DISPLAY" ]; then
  case " $* " in
    *" --ozone-platform="*) ;;
    *) set -- --ozone-platform=x11 "$@" ;;
  esac
fi
exec "$(dirname "$(readlink -f "$0")")/${ELECTRON_PROGRAM}" "$@"
`;

/** A double click on the app gives it no arguments: a script in its program's place does. */
export async function startUnderX11(context: AfterPackContext): Promise<void> {
  if (context.electronPlatformName !== 'linux') return;
  const program = path.join(context.appOutDir, LINUX_PROGRAM);
  await rename(program, path.join(context.appOutDir, ELECTRON_PROGRAM));
  await writeFile(program, START_SCRIPT, { mode: 0o755 });
}
