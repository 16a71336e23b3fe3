import type { DataManager } from '@main/data/data-manager';
import { changeStoredSettings } from '@main/shared/settings';
import { withinTime } from '@main/shared/time-limit';

/** Where the mark has to wait until a large database is read, the window doesn't wait as long. */
const LIMIT_MS = 100;

/** While the mark stands, a start is under way: the next start finds it when this one dies. */
export class BootMark {
  #lastWrite = Promise.resolve();

  constructor(
    private readonly dataManager: Pick<
      DataManager,
      'whenLoaded' | 'loadSettings' | 'saveSettings' | 'saveSettingsAhead'
    >,
    private stands: boolean,
  ) {}

  /** To be awaited before the first window: what ends this start may be just that. */
  async set(): Promise<void> {
    this.#write(true);
    await withinTime(this.#lastWrite, LIMIT_MS);
  }

  remove(): void {
    if (this.stands) this.#write(false);
  }

  #write(appModeBootPending: boolean): void {
    this.stands = appModeBootPending;
    this.#lastWrite = this.#lastWrite.then(() => this.#save(appModeBootPending));
  }

  async #save(appModeBootPending: boolean): Promise<void> {
    const { dataManager } = this;
    try {
      if (await dataManager.saveSettingsAhead({ appModeBootPending })) return;
      // While a change waits for the rest of the database, nothing can be read of it either.
      await dataManager.whenLoaded();
      await changeStoredSettings(dataManager, { appModeBootPending });
    } catch {
      // Without a mark the next start only trusts this one.
    }
  }
}
