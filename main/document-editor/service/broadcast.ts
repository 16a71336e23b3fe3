import { failureCode } from './failures';
import type { EditorTools } from './tools';

const DELAY_MS = 150;

/** Tells everybody who shows the editor of its changes, those of a moment together. */
export class Broadcast {
  private timer: NodeJS.Timeout | undefined;

  constructor(
    private readonly send: () => void,
    private readonly log: EditorTools['log'],
  ) {}

  soon(): void {
    this.timer ??= setTimeout(() => {
      this.timer = undefined;
      try {
        this.send();
      } catch (error) {
        const data = { error: failureCode(error) };
        this.log('WARN', 'Could not send Document Editor state', data);
      }
    }, DELAY_MS);
  }
}
