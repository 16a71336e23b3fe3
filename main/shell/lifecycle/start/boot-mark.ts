import type { DataManager } from '@main/data/data-manager';

/** While the mark stands, a start is under way: the next start finds it when this one dies. */
export async function markBoot(
  dataManager: Pick<DataManager, 'loadSettings' | 'saveSettings'>,
  appModeBootPending: boolean,
): Promise<void> {
  try {
    const settings = await dataManager.loadSettings();
    if (settings) await dataManager.saveSettings({ _id: settings._id, appModeBootPending });
  } catch {
    // Without a mark the next start only trusts this one.
  }
}
