import type { SavedTab } from '@common/tabs/records';
import { createHomeTab, type HomeTabSource, inOrder, isHomeTab } from '@common/tabs/special-tabs';
import { isPinnedSavedHome, pinFromSavedHome } from '@common/tabs/tab-pins';

/** Saved tabs as the strip starts from them: first the account's Home tab, at the site's root. */
export function normalizeRestoredTabs(
  saved: readonly SavedTab[],
  site: HomeTabSource & { accountUuid: string },
): SavedTab[] {
  const savedHome = saved.find((tab) => isHomeTab(tab) && !tab.pinned);
  const home = createHomeTab({ ...site, title: savedHome?.title || site.title });
  const others = saved
    .filter((tab) => tab !== savedHome)
    .map((tab) =>
      isPinnedSavedHome(tab) ? pinFromSavedHome(tab, tab.accountUuid ?? site.accountUuid) : tab,
    );
  return inOrder([{ ...home, projectColor: savedHome?.projectColor ?? null }, ...others]);
}
