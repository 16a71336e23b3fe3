import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { CtrlC } from './ctrl-c';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('ends a step that can be left out with the first press, which arrives several times', async () => {
  const before = process.listeners('SIGINT');
  const ctrlC = new CtrlC();
  const [press] = process.listeners('SIGINT').filter((listener) => !before.includes(listener));
  const end = vi.fn();
  void ctrlC.asked.then(end);
  const step = ctrlC.endsOnly(
    (ended) => new Promise((resolve) => ended.addEventListener('abort', resolve)),
  );
  press?.('SIGINT');
  press?.('SIGINT');
  await step;
  press?.('SIGINT');
  await vi.advanceTimersByTimeAsync(501);
  expect(end).not.toHaveBeenCalled();
  press?.('SIGINT');
  await vi.advanceTimersByTimeAsync(0);
  expect(end).toHaveBeenCalledOnce();
});
