import { EventEmitter } from 'node:events';
import { provideControl } from '../../controls';

declare module '../../controls' {
  interface Controls {
    'appearance.setSystemDark': (dark: boolean) => void;
    'appearance.read': () => { themeSource: string; dark: boolean };
  }
}

let systemIsDark = false;

class NativeTheme extends EventEmitter implements Electron.NativeTheme {
  readonly inForcedColorsMode = false;
  readonly prefersReducedTransparency = false;
  readonly shouldDifferentiateWithoutColor = false;
  readonly shouldUseHighContrastColors = false;
  readonly shouldUseInvertedColorScheme = false;
  private source: Electron.NativeTheme['themeSource'] = 'system';

  get themeSource(): Electron.NativeTheme['themeSource'] {
    return this.source;
  }

  set themeSource(source: Electron.NativeTheme['themeSource']) {
    if (!['system', 'light', 'dark'].includes(source)) {
      throw new TypeError(
        `Error processing argument at index 0, conversion failure from ${source}`,
      );
    }
    if (source === this.source) return;
    this.source = source;
    queueMicrotask(() => this.emit('updated'));
  }

  get shouldUseDarkColors(): boolean {
    return this.source === 'system' ? systemIsDark : this.source === 'dark';
  }

  get shouldUseDarkColorsForSystemIntegratedUI(): boolean {
    return systemIsDark;
  }
}

export const nativeTheme = new NativeTheme();

provideControl('appearance.setSystemDark', (dark) => {
  if (dark === systemIsDark) return;
  systemIsDark = dark;
  nativeTheme.emit('updated');
});

provideControl('appearance.read', () => ({
  themeSource: nativeTheme.themeSource,
  dark: nativeTheme.shouldUseDarkColors,
}));
