import type { EditorState } from '../state/editor-state';
import type { EditorTools } from '../tools';

/** Why the last link led to no file. It stays until the next link, or until it is dismissed. */
export class LinkProblem {
  constructor(
    private readonly state: EditorState,
    private readonly tools: EditorTools,
    private readonly showWindow: () => void,
  ) {}

  show(title: string, message: string): void {
    this.state.problem = { title, message, at: Date.now() };
    this.tools.notify(title, message);
    this.state.change();
    this.showWindow();
  }

  clear(): void {
    if (!this.state.problem) return;
    this.state.problem = null;
    this.state.change();
  }
}
