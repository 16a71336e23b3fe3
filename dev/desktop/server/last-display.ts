import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { provideControl } from '../controls';
import type { DisplaySetting } from '../electron/system/screen';
import { readSettings } from '../settings';

declare module '../controls' {
  interface Controls {
    /** This is the screen that the person looks at. */
    'view.keepDisplay': (display: DisplaySetting) => void;
  }
}

const fileOf = (home: string): string => path.join(home, '.display.json');

/**
 * The person's screen when the view was last open. The app opens its windows and the browser takes
 * its scale before they can know who looks on.
 */
export function lastDisplay(home: string): DisplaySetting | undefined {
  try {
    return JSON.parse(readFileSync(fileOf(home), 'utf8')) as DisplaySetting;
  } catch {
    return undefined;
  }
}

provideControl('view.keepDisplay', (display) => {
  const home = path.resolve(readSettings(process.env).home);
  mkdirSync(home, { recursive: true });
  writeFileSync(fileOf(home), JSON.stringify(display));
});
