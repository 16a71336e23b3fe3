import type { TabWindowParts } from '../parts';

export function updateThemeBackground(parts: TabWindowParts, color: string): void {
  for (const [, { view }] of parts.liveViews()) view.setBackgroundColor(color);
  parts.window?.setBackgroundColor(color);
  parts.overlays.sendTheme();
  parts.activation.maskActiveTabUntilPainted('theme-change', { reattach: true });
}
