import type { AppPromptContent } from '@common/prompt/records';

/** The answer of a prompt that was withdrawn before anybody chose. */
export const APP_PROMPT_DISMISSED = -1;

export interface QueuedPrompt {
  content: AppPromptContent;
  urgent: boolean;
  /** Withdraws the prompt when it completes, either way. */
  dismissWhen?: Promise<unknown>;
  /** The page whose link or script leads to it, by its id. */
  askedBy?: number;
  /** It takes its place once this is true, and is cancelled when that is false. */
  mayCome?: Promise<boolean>;
}

/** The view of the one prompt that is being asked. */
export interface PromptView {
  /** People have had it before them. */
  readonly wasShown: boolean;
  bringForward: () => void;
  close: () => void;
}

interface Entry<Prompt> {
  prompt: Prompt;
  resolve: (answer: number) => void;
  reject: (error: unknown) => void;
  view?: PromptView;
}

/** Asks one prompt at a time: urgent ones first, those that come by themselves last, else in their order. */
export class PromptQueue<Prompt extends QueuedPrompt> {
  readonly #waiting: Entry<Prompt>[] = [];
  /** Their time hasn't come yet. */
  readonly #held = new Set<Entry<Prompt>>();
  #current: Entry<Prompt> | undefined;

  constructor(
    private readonly open: (prompt: Prompt, answer: (answer: number) => void) => PromptView,
  ) {}

  ask(prompt: Prompt): Promise<number> {
    // A page could ask on and on: until its question is answered, its next ones are cancelled. Whoever has pressed
    // again may not see that question.
    if (this.#isAskedBy(prompt.askedBy)) {
      void prompt.mayCome?.then((comes) => comes && this.bringForward());
      return Promise.resolve(prompt.content.cancelId);
    }
    return new Promise((resolve, reject) => {
      const entry = { prompt, resolve, reject };
      const withdraw = (): void => this.#settle(entry, APP_PROMPT_DISMISSED);
      prompt.dismissWhen?.then(withdraw, withdraw);

      if (prompt.mayCome) this.#hold(entry, prompt.mayCome);
      else this.#line(entry);
    });
  }

  /** False when nothing is being asked. */
  bringForward(): boolean {
    if (!this.#current || this.#isUnseen(this.#current)) return false;
    this.#current.view?.bringForward();
    return true;
  }

  cancelAll(): void {
    for (const entry of [...this.#held, ...this.#waiting])
      this.#settle(entry, entry.prompt.content.cancelId);
    if (this.#current) this.#settle(this.#current, this.#current.prompt.content.cancelId);
  }

  #isAskedBy(page: number | undefined): boolean {
    const open = [this.#current, ...this.#waiting, ...this.#held];
    return page !== undefined && open.some((entry) => entry?.prompt.askedBy === page);
  }

  #hold(entry: Entry<Prompt>, mayCome: Promise<boolean>): void {
    this.#held.add(entry);
    void mayCome.then((comes) => {
      if (!comes) this.#settle(entry, entry.prompt.content.cancelId);
      else if (this.#held.delete(entry)) this.#line(entry);
    });
  }

  /** Gives it its place among those that wait. */
  #line(entry: Entry<Prompt>): void {
    const { urgent, mayCome } = entry.prompt;
    if (!mayCome) this.#takeBackUnseen();
    const place = this.#waiting.findIndex(
      ({ prompt }) => urgent || (!mayCome && prompt.mayCome !== undefined),
    );
    this.#waiting.splice(place < 0 ? this.#waiting.length : place, 0, entry);
    if (!this.#current) this.#openNext();
    else if (urgent) this.bringForward();
  }

  /** It comes by itself, and its window is hidden until nobody types. */
  #isUnseen({ prompt, view }: Entry<Prompt>): boolean {
    return prompt.mayCome !== undefined && view?.wasShown === false;
  }

  /** What a press asks for doesn't wait for a question that nobody can see yet. */
  #takeBackUnseen(): void {
    const entry = this.#current;
    if (!entry || !this.#isUnseen(entry)) return;
    const { view } = entry;
    this.#current = undefined;
    entry.view = undefined;
    this.#waiting.unshift(entry);
    view?.close();
  }

  #openNext(): void {
    const entry = this.#waiting.shift();
    if (!entry) return;
    this.#current = entry;
    try {
      const view = this.open(entry.prompt, (answer) => {
        // It may have been taken back, and asks in another window.
        if (entry.view === view) this.#settle(entry, answer);
      });
      entry.view = view;
    } catch (error) {
      this.#current = undefined;
      entry.reject(error);
      this.#openNext();
    }
  }

  /** Answers the caller once; later answers to the same prompt find it gone. */
  #settle(entry: Entry<Prompt>, answer: number): void {
    if (entry === this.#current) {
      const { view } = this.#current;
      this.#current = undefined;
      view?.close();
    } else if (!this.#held.delete(entry)) {
      const place = this.#waiting.indexOf(entry);
      if (place < 0) return;
      this.#waiting.splice(place, 1);
    }
    entry.resolve(answer);
    if (!this.#current) this.#openNext();
  }
}
