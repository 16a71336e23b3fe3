import { LINK_SCHEME } from '@common/document-editor/links';
import { startArguments } from '@main/shared/relaunch';
import { app } from 'electron';
import { becomeLinkHandler, isLinkHandler, leaveLinks } from './linux-link-handler';

/** Whom the system gives the app's own links to. */
class LinkHandler {
  #isThisApp = false;

  /** A run from source leaves an entry behind that may lead nowhere, so it has to be asked for. */
  isClaimable(): boolean {
    return app.isPackaged || process.env.LV_DOCUMENT_EDITOR_REGISTER_DEV === '1';
  }

  /** What the system said last: asking takes too long for every look. */
  get isThisApp(): boolean {
    return this.#isThisApp;
  }

  /** Asks the system; rejects when it can't tell. */
  async check(): Promise<boolean> {
    this.#isThisApp =
      process.platform === 'linux'
        ? await isLinkHandler()
        : app.isDefaultProtocolClient(LINK_SCHEME, ...startArguments());
    return this.#isThisApp;
  }

  /** Answers whether the system agreed. */
  async claim(): Promise<boolean> {
    this.#isThisApp =
      process.platform === 'linux'
        ? await becomeLinkHandler()
        : app.setAsDefaultProtocolClient(LINK_SCHEME, ...startArguments());
    return this.#isThisApp;
  }

  /** Gives up what the app has of them. */
  async release(): Promise<void> {
    if (process.platform === 'linux') leaveLinks();
    else if (await this.check()) {
      app.removeAsDefaultProtocolClient(LINK_SCHEME, ...startArguments());
    }
    this.#isThisApp = false;
  }
}

export const linkHandler = new LinkHandler();
