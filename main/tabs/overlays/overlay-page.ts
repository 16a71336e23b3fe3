import { localPagePreferences } from '@main/shared/windows/local-page';
import { WebContentsView } from 'electron';

const CLEAR = '#00000000';

/** An empty page that lets the tabs show through, and stays what it will be. */
export function openOverlayPage(takesFocus: boolean): WebContentsView {
  const view = new WebContentsView({
    webPreferences: {
      ...localPagePreferences(),
      backgroundThrottling: false,
      focusOnNavigation: takesFocus,
    },
  });
  view.setBackgroundColor(CLEAR);
  const page = view.webContents;
  page.setWindowOpenHandler(() => ({ action: 'deny' }));
  page.on('will-navigate', (event) => event.preventDefault());
  return view;
}
