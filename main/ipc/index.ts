import type { IpcContext } from '@main/shell/contexts';
import type { SmallWindows } from '@main/shell/windows/small-windows';
import * as ai from './ai';
import * as analytics from './analytics';
import * as apiRequest from './api-request';
import * as appInfo from './app-info';
import * as attachments from './attachments';
import * as backup from './backup';
import * as browserCache from './browser-cache';
import * as currentAccount from './current-account';
import * as data from './data';
import * as documentEditor from './document-editor';
import * as notepad from './notepad';
import * as reportProblem from './report-problem';
import * as sendFeedback from './send-feedback';
import * as settings from './settings';
import * as smallWindows from './small-windows';
import * as tabWindow from './tab-window';
import * as timeAssistant from './time-assistant';
import * as timer from './timer';
import * as webSocket from './web-socket';
import * as windowControl from './window-control';

/**
 * In the order in which they register, and so hear of a message that several listen to: the request
 * cache forgets an account before the tabs change to the next.
 */
const modules: { register(context: IpcContext, windows: SmallWindows): void }[] = [
  data,
  notepad,
  timeAssistant,
  windowControl,
  settings,
  apiRequest,
  backup,
  browserCache,
  tabWindow,
  appInfo,
  timer,
  webSocket,
  analytics,
  reportProblem,
  sendFeedback,
  attachments,
  ai,
  documentEditor,
  smallWindows,
  currentAccount,
];

/** Installs every handler of the page bridge; start-up does it before any window exists. */
export function registerIpcHandlers(context: IpcContext, windows: SmallWindows): void {
  for (const module of modules) module.register(context, windows);
}
