import { parseAddress } from './address';
import { isGoogleAuthHost } from './hosts';

export interface UserAgents {
  /** The browser's own. */
  clean: string;
  /** With the app's name and version. */
  tagged: string;
}

/** Google refuses to sign people in inside an app, so its account pages see a plain browser. */
export function userAgentFor(address: string, { clean, tagged }: UserAgents): string {
  return isGoogleAuthHost(parseAddress(address)?.hostname ?? '') ? clean : tagged;
}
