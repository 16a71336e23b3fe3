import { localPagePreferences } from '@main/shared/windows/local-page';
import { WebContentsView } from 'electron';

const CLEAR = '#00000000';

/** An empty page that lets the tabs show through. */
export function openOverlayPage(takesFocus: boolean): WebContentsView {
  const view = new WebContentsView({
    webPreferences: {
      ...localPagePreferences(),
      backgroundThrottling: false,
      focusOnNavigation: takesFocus,
    },
  });
  view.setBackgroundColor(CLEAR);
  return view;
}
