import { BUILD_CONFIG } from '@common/build-config';
import { logAnalytics } from './log';

type Call = (...args: unknown[]) => void;

interface Agent {
  /** Calls that wait until the agent has loaded. */
  _q?: unknown[][];
  initialize?: Call;
  identify?: Call;
  track?: Call;
  isReady?: () => boolean;
  [operation: string]: unknown;
}

declare global {
  interface Window {
    pendo?: Agent;
  }
}

const QUEUED_CALLS = ['initialize', 'identify', 'updateOptions', 'pageLoad', 'track'];

let isLoaded = false;

/** A build without an address loads nothing. */
export const hasAgent = (): boolean => BUILD_CONFIG.analytics.agentAddress.startsWith('https://');

export function loadAgent(): Agent {
  const agent = (window.pendo ??= {});
  if (isLoaded) return agent;
  isLoaded = true;
  const queue = (agent._q ??= []);
  for (const name of QUEUED_CALLS) {
    if (typeof agent[name] === 'function') continue;
    const place = name === 'initialize' ? 'unshift' : 'push';
    agent[name] = (...args: unknown[]) => void queue[place]([name, ...args]);
  }
  const script = document.createElement('script');
  script.async = true;
  script.src = BUILD_CONFIG.analytics.agentAddress;
  script.onload = () => logAnalytics('Agent script loaded');
  script.onerror = () => logAnalytics('Agent script FAILED to load — blocked or unreachable');
  document.head.append(script);
  return agent;
}
