import { post } from './channel';
import type { PageChannel } from './channel';
import { allPages } from './pages/page-registry';

let offline = false;

export const isOffline = (): boolean => offline;

/** Tells a page of the network's state; a new page only needs it when there is none. */
export function showConnection(channel: PageChannel): void {
  post(channel, 'Network.emulateNetworkConditions', {
    offline,
    latency: 0,
    downloadThroughput: -1,
    uploadThroughput: -1,
  });
}

export function setOffline(isCut: boolean): Promise<void> {
  offline = isCut;
  for (const page of allPages()) showConnection(page.channel);
  return Promise.resolve();
}
