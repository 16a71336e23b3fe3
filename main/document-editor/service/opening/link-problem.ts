import { withoutDirectionMarks } from '../../files/file-names';
import type { EditorDependencies } from '../dependencies';
import type { EditorState } from '../state/editor-state';
import type { EditorTools } from '../tools';

/** Many links can lead nowhere at once, for one reason: the system tells of it once. */
const SAME_NOTICE_MS = 5000;

/** Why the last link led to no file. It stays until the next link, or until it is dismissed. */
export class LinkProblem {
  private told = { text: '', at: 0 };

  constructor(
    private readonly state: EditorState,
    private readonly tools: EditorTools,
    private readonly showWindow: EditorDependencies['showWindow'],
  ) {}

  show(title: string, message: string): void {
    const at = Date.now();
    this.state.problem = { title: withoutDirectionMarks(title), message, at };
    const text = title + message;
    const isTold = text === this.told.text && Math.abs(at - this.told.at) < SAME_NOTICE_MS;
    this.told = { text, at };
    if (!isTold) this.tools.notify(title, message);
    this.state.change();
    this.showWindow({ unasked: true });
  }

  clear(): void {
    if (!this.state.problem) return;
    this.state.problem = null;
    this.state.change();
  }
}
