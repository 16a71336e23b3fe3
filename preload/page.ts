import { contextBridge } from 'electron';
import { createPageBridge } from '@common/bridge/page-bridge';
import { platform, transport } from './transport';

contextBridge.exposeInMainWorld('desktop', createPageBridge(transport, platform));
