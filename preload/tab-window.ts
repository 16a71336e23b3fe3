import { contextBridge } from 'electron';
import { createTabWindowBridge } from '@common/bridge/tab-window-bridge';
import { platform, transport } from './transport';

contextBridge.exposeInMainWorld('desktop', createTabWindowBridge(transport, platform));
