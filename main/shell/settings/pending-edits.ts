import { changedKeysOf } from '@common/settings/patch';
import type { SettingsPatch } from '@common/settings/records';
import type { WebContents } from 'electron';
import { log } from '@main/shared/logger';
import { writeAtSessionEnd } from '@main/shared/session-end';
import { saveSettings, type SettingsContext } from './apply-change';

/**
 * What a Settings page has not saved yet. It saves by itself a moment after each change; when it
 * ends before that, the main process does it.
 */
export class PendingEdits {
  readonly #patches = new Map<WebContents, SettingsPatch>();

  constructor(private readonly context: SettingsContext) {
    writeAtSessionEnd('settings', () =>
      Promise.all([...this.#patches.keys()].map((page) => this.#saveLeftBy(page))),
    );
  }

  /** The newest report of a page stands for all before it. */
  remember(page: WebContents, edits: SettingsPatch): void {
    if (!this.#patches.has(page)) page.once('destroyed', () => void this.#saveLeftBy(page));
    this.#patches.set(page, edits);
  }

  async #saveLeftBy(page: WebContents): Promise<void> {
    const patch = this.#patches.get(page) ?? {};
    this.#patches.delete(page);
    const keys = changedKeysOf(patch);
    if (keys.length === 0) return;
    try {
      if (!(await saveSettings(this.context, patch))) return;
      log('INFO', 'Settings', 'Saved settings the Settings window left pending', {
        keys,
        reason: 'closed with an edit pending',
      });
    } catch (error) {
      log('ERROR', 'Settings', 'Could not save settings the Settings window left pending', {
        keys,
        error: String(error),
      });
    }
  }
}
