import type { Capabilities, Platform } from '@common/shell/records';
import type { ThemeSetting } from '@common/settings/records';
import type { BrowserWindow } from 'electron';
import type { Logger } from '../logger';
import type { CloseAction } from './closing';

/** The app as the owner of a main window needs it. Some members change: read them when you act. */
export interface MainWindowContext {
  readonly logger: Logger;
  readonly platformString: Platform;
  readonly capabilities: Readonly<Capabilities>;
  closeActionFor(window: BrowserWindow): CloseAction;
  requestUserQuit(): Promise<unknown>;
  getWindowIconPath(): string;
  getWindowBackgroundColor(theme?: ThemeSetting | string | null): string;
  setupWindowCSP(window: BrowserWindow): void;
}
