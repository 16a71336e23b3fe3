import type { WindowDestination } from './link-rules';

const LIFETIME_MS = 10_000;

/** What a page's window is for; an empty one tells with its first address. */
export type PopupKind = Extract<
  WindowDestination,
  'blank-window' | 'sign-in-window' | 'connect-window'
>;

/** A window that a page may open, from the permission until the window is there. */
export interface ExpectedPopup {
  url: string;
  frameName: string;
  kind: PopupKind;
  features: string;
}

/** Tells which permission a new window came of: Electron passes on only its address and name. */
export class ExpectedPopups {
  #entries: (ExpectedPopup & { expiresAt: number })[] = [];

  expect(popup: ExpectedPopup): void {
    this.#entries.push({ ...popup, expiresAt: Date.now() + LIFETIME_MS });
  }

  take(created: Pick<ExpectedPopup, 'url' | 'frameName'>): ExpectedPopup | undefined {
    this.#entries = this.#entries.filter(({ expiresAt }) => expiresAt > Date.now());
    const index = this.#entries.findIndex(
      ({ url, frameName }) =>
        addressOf(url) === addressOf(created.url) && frameName === created.frameName,
    );
    return index < 0 ? undefined : this.#entries.splice(index, 1)[0];
  }
}

const addressOf = (url: string): string => url || 'about:blank';
