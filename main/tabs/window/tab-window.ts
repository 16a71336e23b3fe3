import { BUILD_CONFIG } from '@common/build-config';
import { appTitle } from '@main/shared/build-identity';
import { readSettings } from '@main/shared/settings';
import { PLACEMENT_KEYS, savedPlacement } from '@main/shared/windows/saved-placement';
import { standAsGround } from '@main/shared/windows/in-sight';
import { localPagePreferences } from '@main/shared/windows/local-page';
import { fitMainDisplay } from '@main/shared/windows/placement';
import { WINDOW_DIMENSIONS } from '@main/shared/windows/dimensions';
import type { WindowManagerContext } from '../context';
import type { InitialAccount } from '../records';
import { BrowserWindow, screen, type BrowserWindowConstructorOptions } from 'electron';
import type { TabWindowParts } from '../parts';
import { endWindow } from './closing';
import { prepareStripPage } from './strip-page';
import { followWindow } from './window-events';

/** Opens the window on an account, in place of one that is open; without one for the first run. */
export async function openWindow(parts: TabWindowParts, account: InitialAccount): Promise<void> {
  const { state, context } = parts;
  const { options, isMaximized } = await windowOptions(parts);
  const previous = state.window;
  if (previous) endWindow(parts, previous);
  previous?.destroy();

  state.initialUrl = account.url ?? BUILD_CONFIG.defaultSite;
  state.accountUuid = account.accountUuid ?? null;
  state.accountName = account.accountName ?? 'Lumivane';
  state.initialBrandingColor = account.brandingColor ?? null;

  const window = new BrowserWindow(options);
  state.window = window;
  standAsGround(window, () => parts.overlays.placeInUse());
  state.displayId = screen.getDisplayMatching(window.getBounds()).id;
  context.setupWindowCSP(window);
  followWindow(parts, window);
  const loadStripPage = prepareStripPage(parts, window);
  parts.applicationMenu.rebuildMenu().catch((error: unknown) => {
    parts.log('ERROR', 'The application menu could not be built', { error: String(error) });
  });

  window.show();
  if (isMaximized) window.maximize();
  loadStripPage();
}

interface Opening {
  options: BrowserWindowConstructorOptions;
  isMaximized: boolean;
}

async function windowOptions({ context, log }: TabWindowParts): Promise<Opening> {
  const settings = await readSettings(context.dataManager);
  const placement = savedPlacement(settings, PLACEMENT_KEYS.tabWindow);
  if (placement) {
    const { bounds, isMaximized, displaySurvived, clamped } = placement;
    const data = { ...bounds, isMaximized, displaySurvived, clamped };
    log('INFO', 'window placement restored', data);
  }
  const options: BrowserWindowConstructorOptions = {
    ...fitMainDisplay(WINDOW_DIMENSIONS.WEB_VIEW),
    ...placement?.bounds,
    title: appTitle(),
    icon: context.getWindowIconPath(),
    backgroundColor: context.getWindowBackgroundColor(),
    show: false,
    ...frameOptions(context),
    webPreferences: localPagePreferences('tab-window'),
  };
  return { options, isMaximized: placement?.isMaximized ?? true };
}

/** The strip draws the window's buttons, except on macOS. */
function frameOptions({ platformString }: WindowManagerContext): BrowserWindowConstructorOptions {
  return platformString === 'darwin'
    ? { titleBarStyle: 'hiddenInset', trafficLightPosition: { x: 13, y: 13 } }
    : { frame: false };
}
