import { onMounted, shallowRef, watch } from 'vue';
import type { QuickAddFillFromText, TaskPanels } from './late-parts';

const LONGEST_WAIT_MS = 200;

type Panels = InstanceType<typeof TaskPanels>;

/**
 * The larger part of the window, which comes when the name can be typed already. What is to be done
 * with it waits for it.
 */
export function useLatePanels() {
  const parts = shallowRef<{
    TaskPanels: typeof TaskPanels;
    QuickAddFillFromText: typeof QuickAddFillFromText;
  }>();
  const panels = shallowRef<Panels | null>(null);
  const waiting: ((panels: Panels) => void)[] = [];

  /** Answers what the panels do, which can be later. */
  async function withPanels<Answer>(act: (panels: Panels) => Promise<Answer>): Promise<Answer> {
    return act(panels.value ?? (await new Promise<Panels>((resolve) => waiting.push(resolve))));
  }

  watch(panels, (loaded) => {
    if (loaded) for (const act of waiting.splice(0)) act(loaded);
  });

  const load = () => void import('./late-parts').then((module) => (parts.value = module));

  // Only once the first picture is out and the keys that wait for it are dealt with.
  onMounted(() =>
    requestAnimationFrame(() =>
      setTimeout(() => requestIdleCallback(load, { timeout: LONGEST_WAIT_MS })),
    ),
  );

  return { parts, panels, withPanels };
}
