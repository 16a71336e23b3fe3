import type { Capabilities, Platform } from '@common/shell/records';
import type { DataManager } from '@main/data/data-manager';
import type { BrowserWindow } from 'electron';

/** The app as notifications need it. Its windows change: read them when you act. */
export interface NotificationHost {
  readonly platformString: Platform;
  readonly capabilities: Readonly<Capabilities>;
  readonly dataManager: Pick<DataManager, 'getAccount'>;
  readonly tabWindow: BrowserWindow | null;
  readonly timerAppWindow: BrowserWindow | null;
  readonly timerAppWindowManager: { isValid(): boolean; show(): void } | null;
}
