import type { IpcContext } from '@main/shell/contexts';
import * as aiIpc from './ai';
import * as pendoIpc from './analytics';
import * as apiRequestIpc from './api-request';
import * as appInfoIpc from './app-info';
import * as attachmentsIpc from './attachments';
import * as backupIpc from './backup';
import * as browserCacheIpc from './browser-cache';
import * as dataIpc from './data';
import * as documentEditorIpc from './document-editor';
import * as notepadIpc from './notepad';
import * as reportProblemIpc from './report-problem';
import * as sendFeedbackIpc from './send-feedback';
import * as settingsIpc from './settings';
import * as tabWindowIpc from './tab-window';
import * as timeAssistantIpc from './time-assistant';
import * as timerIpc from './timer';
import * as webSocketIpc from './web-socket';
import * as windowControlIpc from './window-control';

/**
 * In the order in which they register. It matters where several listen to one message: the request
 * cache and the AI state follow an account change before the entry does.
 */
const modules: { register(context: IpcContext): void }[] = [
  dataIpc,
  notepadIpc,
  timeAssistantIpc,
  windowControlIpc,
  settingsIpc,
  apiRequestIpc,
  backupIpc,
  browserCacheIpc,
  tabWindowIpc,
  appInfoIpc,
  timerIpc,
  webSocketIpc,
  pendoIpc,
  reportProblemIpc,
  sendFeedbackIpc,
  attachmentsIpc,
  aiIpc,
  documentEditorIpc,
];

export function registerAll(context: IpcContext): void {
  for (const module of modules) module.register(context);
}
