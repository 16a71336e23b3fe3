import type { Navigation } from './navigation';

/** Back and forward, as Electron's `navigationHistory`. */
export class NavigationHistory {
  readonly #navigation: Navigation;

  constructor(navigation: Navigation) {
    this.#navigation = navigation;
  }

  canGoBack(): boolean {
    return this.canGoToOffset(-1);
  }
  canGoForward(): boolean {
    return this.canGoToOffset(1);
  }
  getActiveIndex(): number {
    return this.#navigation.history.currentIndex;
  }
  length(): number {
    return this.#navigation.history.entries.length;
  }

  canGoToOffset(offset: number): boolean {
    return this.#navigation.history.entries[this.getActiveIndex() + offset] !== undefined;
  }

  getAllEntries(): Electron.NavigationEntry[] {
    return this.#navigation.history.entries.map(({ url, title }) => ({ url, title }));
  }

  getEntryAtIndex(index: number): Electron.NavigationEntry {
    const entry = this.getAllEntries()[index];
    if (!entry) throw new Error('Index is out of bounds');
    return entry;
  }

  goBack(): void {
    this.goToOffset(-1);
  }

  goForward(): void {
    this.goToOffset(1);
  }

  goToIndex(index: number): void {
    this.#navigation.goTo(index);
  }

  goToOffset(offset: number): void {
    this.#navigation.goTo(this.getActiveIndex() + offset);
  }

  clear(): void {
    this.#navigation.clearHistory();
  }
}
