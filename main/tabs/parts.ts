import { createAccountMenu } from './commands/account-menu';
import { createActiveTabTimer } from './commands/active-tab-timer';
import { createTabWindowMenu } from './commands/application-menu';
import { createCommandPaletteManager } from './commands/command-palette';
import { createTabKeys } from './commands/tab-keys';
import { createTabMenu } from './commands/tab-menu';
import { TabWindowCore } from './core';
import { createTabAccountChanges } from './lifecycle/account-changes';
import { createTabActivation } from './lifecycle/activation';
import { createTabClosing } from './lifecycle/closing';
import { createTabCreation } from './lifecycle/creation';
import { createTabEviction } from './lifecycle/eviction';
import { createLeftPages } from './lifecycle/left-pages';
import { createTabQueue } from './lifecycle/queue';
import { createTabReauthentication } from './lifecycle/reauthentication';
import { createTabReopening } from './lifecycle/reopening';
import { createTabResilience } from './lifecycle/resilience';
import { createTabVisits } from './lifecycle/visits';
import { createTabDownloads } from './overlays/downloads';
import { createFindBarManager } from './overlays/find-bar';
import { createOverlayStack } from './overlays/overlay-stack';
import { createToastOverlayManager } from './overlays/toasts';
import { createTabNotifications } from './page-scripts/notifications';
import { createPasteLinkManager } from './page-scripts/paste-links';
import { createProjectColors } from './page-scripts/project-colors';
import { createUnreadBadge } from './page-scripts/unread-badge';
import { createConnectMode } from './pages/connect-mode';
import { createFileLinkProbe } from './pages/file-link-probe';
import { createTabLinks } from './pages/links';
import { createTabViews } from './pages/tab-views';
import { createUnsavedInput } from './pages/unsaved-input';
import { createLiveTabs } from './saved/live-tabs';
import { createAccountChoice } from './window/account-choice';
import { createFirstTab } from './window/first-tab';
import { createPageFocus } from './window/page-focus';
import { createPageVisibility } from './window/page-visibility';
import { createTabRegistry } from './window/tab-registry';
import { createViewPlacement } from './window/view-placement';
import { createWindowTitle } from './window/window-title';

/**
 * All parts of the tabbed window. Each gets this record and finds the others in it when it acts:
 * while they are being created, only the core and the parts above are there.
 */
export class TabWindowParts extends TabWindowCore {
  readonly placement = createViewPlacement(this);
  readonly visibility = createPageVisibility(this);
  readonly focus = createPageFocus(this);
  readonly title = createWindowTitle(this);
  readonly accountChoice = createAccountChoice(this);
  readonly registry = createTabRegistry(this);
  readonly firstTab = createFirstTab(this);

  readonly queue = createTabQueue();
  readonly creation = createTabCreation(this);
  readonly activation = createTabActivation(this);
  readonly closing = createTabClosing(this);
  readonly reopening = createTabReopening(this);
  readonly leftPages = createLeftPages(this);
  readonly accountChanges = createTabAccountChanges(this);
  readonly reauthentication = createTabReauthentication(this);
  readonly resilience = createTabResilience(this);
  readonly eviction = createTabEviction(this);
  readonly visits = createTabVisits(this);

  readonly liveTabs = createLiveTabs(this);

  readonly tabViews = createTabViews(this);
  readonly links = createTabLinks(this);
  readonly connectMode = createConnectMode(this);
  readonly fileLinkProbe = createFileLinkProbe(this);
  readonly unsavedInput = createUnsavedInput(this);

  readonly notifications = createTabNotifications(this);
  readonly unreadBadge = createUnreadBadge(this);
  readonly projectColors = createProjectColors(this);
  readonly pasteLinks = createPasteLinkManager(this);

  readonly overlays = createOverlayStack(this);
  readonly toasts = createToastOverlayManager(this);
  readonly downloads = createTabDownloads(this);
  readonly findBar = createFindBarManager(this);

  readonly accountMenu = createAccountMenu(this);
  readonly tabMenu = createTabMenu(this);
  readonly commandPalette = createCommandPaletteManager(this);
  readonly tabKeys = createTabKeys(this);
  readonly applicationMenu = createTabWindowMenu(this);
  readonly activeTabTimer = createActiveTabTimer(this);
}
