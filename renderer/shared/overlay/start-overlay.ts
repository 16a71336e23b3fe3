import '@shared/styles/base.css';
import { createApp, type Component } from 'vue';
import './overlay.css';

/** Starts the page of an overlay. It reads no settings: the main process tells it the theme. */
export async function startOverlay(root: Component): Promise<void> {
  // Its cards are measured as soon as they show: a font that arrives later would move them.
  const weights = [400, 500, 600];
  await Promise.allSettled(weights.map((weight) => document.fonts.load(`${weight} 13px Inter`)));
  createApp(root).mount('#app');
}
