import type { Rectangle, ViewSnapshot, WindowSnapshot } from '../electron/core/window-controls';
import type { Connection } from '../server/connection';
import type { PagePlace } from '../server/protocol';
import { element } from './element';
import { Picture } from './picture';

export type Edge = 'n' | 's' | 'e' | 'w' | 'ne' | 'nw' | 'se' | 'sw';
const edges: Edge[] = ['n', 's', 'e', 'w', 'ne', 'nw', 'se', 'sw'];

export interface FrameActions {
  startMove: (event: PointerEvent, frame: WindowFrame) => void;
  startResize: (event: PointerEvent, frame: WindowFrame, edge: Edge) => void;
}

function place(target: HTMLElement, { x, y, width, height }: Rectangle): void {
  target.style.transform = `translate(${x}px, ${y}px)`;
  target.style.width = `${width}px`;
  target.style.height = `${height}px`;
}

/** One window of the app: its page's picture, the views in it, and a title bar where it has one. */
export class WindowFrame {
  readonly root: HTMLElement;
  readonly content = element('div', { className: 'content' });
  snapshot: WindowSnapshot;
  private readonly titleText = element('span', { className: 'title' });
  private readonly pictures = new Map<number, Picture>();

  constructor(
    private readonly connection: Connection,
    snapshot: WindowSnapshot,
    actions: FrameActions,
  ) {
    this.snapshot = snapshot;
    const gesture = (name: 'minimize' | 'maximize' | 'unmaximize' | 'close') => () =>
      void this.connection.plain().gestureWindow(this.snapshot.id, name);
    const titleBar = element(
      'div',
      { className: 'title-bar' },
      this.titleText,
      element('button', { text: '–', title: 'Minimise', onclick: gesture('minimize') }),
      element('button', {
        text: '▢',
        title: 'Maximise',
        onclick: () => gesture(this.snapshot.maximized ? 'unmaximize' : 'maximize')(),
      }),
      element('button', { text: '✕', title: 'Close', onclick: gesture('close') }),
    );
    titleBar.addEventListener('pointerdown', (event) => {
      if (!(event.target instanceof HTMLButtonElement)) actions.startMove(event, this);
    });
    const grips = edges.map((edge) => {
      const grip = element('div', { className: `grip ${edge}` });
      grip.addEventListener('pointerdown', (event) => actions.startResize(event, this, edge));
      return grip;
    });
    this.root = element('section', { className: 'window' }, titleBar, this.content, ...grips);
    this.update(snapshot);
  }

  update(snapshot: WindowSnapshot): void {
    this.snapshot = snapshot;
    const { root } = this;
    root.hidden = !snapshot.visible || snapshot.minimized;
    root.classList.toggle('framed', snapshot.frame);
    root.classList.toggle('clear', snapshot.transparent);
    root.classList.toggle('focused', snapshot.focused);
    root.classList.toggle('filling', snapshot.maximized || snapshot.fullScreen);
    root.setAttribute('aria-label', snapshot.title);
    this.titleText.textContent = snapshot.title;
    this.content.style.backgroundColor = snapshot.transparent ? '' : snapshot.backgroundColor;
    this.placeAt(snapshot.bounds);

    const { width, height } = snapshot.bounds;
    const page = { ...snapshot, bounds: { x: 0, y: 0, width, height } };
    // Hidden windows send no pictures, which keeps the work for those that are seen.
    const shown = root.hidden ? [] : [page, ...snapshot.views.filter((view) => view.visible)];
    this.showPictures(shown);
  }

  placeAt(bounds: Rectangle): void {
    place(this.root, bounds);
  }

  private showPictures(pages: Pick<ViewSnapshot, 'webContentsId' | 'targetId' | 'bounds'>[]): void {
    for (const [id, picture] of this.pictures) {
      if (!pages.some((page) => page.webContentsId === id && page.targetId === picture.targetId)) {
        picture.end();
        this.pictures.delete(id);
      }
    }
    pages.forEach(({ webContentsId, targetId, bounds }, level) => {
      if (!targetId) return;
      const picture = this.pictures.get(webContentsId) ?? new Picture(this.connection, targetId);
      this.pictures.set(webContentsId, picture);
      if (!picture.canvas.isConnected) this.content.append(picture.canvas);
      picture.canvas.style.zIndex = String(level);
      place(picture.canvas, bounds);
    });
  }

  /** The page under a place in the window; undefined while it has none yet. */
  pageAt(x: number, y: number): PagePlace | undefined {
    const { views, targetId, bounds } = this.snapshot;
    const view = views.findLast(
      (candidate) =>
        candidate.visible &&
        x >= candidate.bounds.x &&
        y >= candidate.bounds.y &&
        x < candidate.bounds.x + candidate.bounds.width &&
        y < candidate.bounds.y + candidate.bounds.height,
    );
    const page = view ?? { targetId, bounds: { ...bounds, x: 0, y: 0 } };
    if (!page.targetId) return undefined;
    return {
      targetId: page.targetId,
      x: (x - page.bounds.x) / page.bounds.width,
      y: (y - page.bounds.y) / page.bounds.height,
    };
  }

  /** Where a part of a page lies in the view. */
  placeOf({ targetId }: PagePlace, share: Rectangle): Rectangle {
    const canvas = [...this.pictures.values()].find((one) => one.targetId === targetId)?.canvas;
    const { x, y, width, height } = (canvas ?? this.content).getBoundingClientRect();
    return {
      x: x + share.x * width,
      y: y + share.y * height,
      width: share.width * width,
      height: share.height * height,
    };
  }

  end(): void {
    for (const picture of this.pictures.values()) picture.end();
    this.root.remove();
  }
}
