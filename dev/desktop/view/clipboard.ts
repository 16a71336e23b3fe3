import type { Connection } from '../server/connection';
import { inOrder } from './input-order';

/** After each press: a copy is done soon, or when the app has fetched what is to be copied. */
const LOOKS_MS = [250, 1500];
/** For a person whom the browser asks. */
const ANSWER_MS = 10_000;

const sameText = (one: string, other: string): boolean =>
  one.replaceAll('\r\n', '\n') === other.replaceAll('\r\n', '\n');

/**
 * Keeps the app's clipboard and that of the person's computer alike. A browser tells of neither when
 * it changes, and shows the computer's only to a person who pastes.
 */
class SharedClipboard {
  readonly #app;
  /** What each held when they were last compared; nobody knows the computer's at first. */
  #known: { app: string; computer?: string } | undefined;
  #looks: ReturnType<typeof setTimeout>[] = [];

  constructor(connection: Connection) {
    this.#app = connection.group('clipboard');
    // The first read takes longer than the others, so it comes before the person needs one.
    void this.#app.read().then((app) => (this.#known ??= { app }));
    connection.observe(({ topic }) => {
      if (topic === 'clipboard') void this.#handOver();
    });
    const lookSoon = (): void => {
      this.#looks.forEach(clearTimeout);
      this.#looks = LOOKS_MS.map((time) => setTimeout(() => inOrder(() => this.#handOver()), time));
    };
    for (const name of ['pointerup', 'keyup']) addEventListener(name, lookSoon);
  }

  /** The person pastes this from the computer, unless the app has copied something since. */
  paste(text: string): void {
    // As it is now: until it is the key's turn, a copy may be handed over.
    const { computer } = this.#known ?? {};
    inOrder(() => this.#take(text, computer));
  }

  /** As above, for a menu. A browser asks once whether the page may read it, and keys wait for that, too. */
  pasteByMenu(): void {
    const { computer } = this.#known ?? {};
    const reading = navigator.clipboard.readText();
    inOrder(async () => this.#take(await reading, computer), ANSWER_MS);
  }

  async #take(text: string, computer: string | undefined): Promise<void> {
    const app = await this.#app.read();
    const { app: earlier = app } = this.#known ?? {};
    const isNews = computer === undefined ? app === earlier : !sameText(text, computer);
    this.#known = { app: earlier, computer: text };
    // The app's own copy holds more than its text.
    if (!isNews || sameText(text, app)) return;
    await this.#app.set(text);
    this.#known = { app: text, computer: text };
  }

  /** What was copied in the app can be pasted elsewhere. */
  async #handOver(): Promise<void> {
    const text = await this.#app.read();
    if (!this.#known || text === this.#known.app || text === '') return;
    try {
      await navigator.clipboard.writeText(text);
      this.#known = { app: text, computer: text };
    } catch {
      // The browser allows it only while the person is at work here: the next press tries again.
    }
  }
}

let shared: SharedClipboard | undefined;

export const sharedClipboard = (connection: Connection): SharedClipboard =>
  (shared ??= new SharedClipboard(connection));
