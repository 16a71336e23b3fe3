import type { PendoRelayPayload, SurfaceEventName } from '@common/support/records';
import { pageBridge } from '../page/page-bridge';
import type { VisitorFacts } from './identify-visitor';
import { identify, takeRelayed, track } from './track-as-host';

interface SurfaceEvent extends VisitorFacts {
  eventName: SurfaceEventName;
  metadata?: PendoRelayPayload['metadata'];
}

const followed = new Set<SurfaceEventName>();
let isListening = false;

/**
 * Notes that a part of the app was opened, and each time that the person comes back to it. One page
 * hosts the analytics agent; the others send it their events. Never fails.
 */
export async function trackPendoSurfaceEvent(event: SurfaceEvent): Promise<void> {
  const { eventName, metadata = {}, ...visitor } = event;
  const page = pageBridge();
  const isHost = (await page.pendoIsHost?.().catch(() => false)) === true;
  const report = (trigger: PendoRelayPayload['trigger']): void => {
    const payload = { eventName, metadata, trigger };
    if (isHost) track(payload);
    else page.pendoRelay?.(payload);
  };
  if (isHost) {
    listenToOthers();
    if (!(await identify(visitor))) return;
  }
  report('launch');
  followReturns(eventName, () => report('focus'));
}

function listenToOthers(): void {
  if (isListening) return;
  isListening = true;
  pageBridge().onPendoRelay?.(takeRelayed);
  pageBridge().pendoHostReady?.();
}

function followReturns(eventName: SurfaceEventName, report: () => void): void {
  if (followed.has(eventName)) return;
  followed.add(eventName);
  const onReturn = (): void => {
    if (document.visibilityState === 'visible') report();
  };
  window.addEventListener('focus', onReturn);
  document.addEventListener('visibilitychange', onReturn);
}
