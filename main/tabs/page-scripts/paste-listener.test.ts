// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { pageListenerSource } from './paste-listener';

const log = vi.spyOn(console, 'log').mockImplementation(() => {});
window.eval(pageListenerSource('a1b2'));
window.eval(pageListenerSource('a1b2'));

beforeEach(() => {
  vi.useFakeTimers();
  log.mockClear();
  document.body.innerHTML =
    '<p>Text</p><input><div contenteditable="true"></div><a href="#">Go</a>';
});

/** Pastes as a person does, and answers what was reported. */
function paste(selector: string, { isTrusted = true } = {}): unknown[] {
  const event = new Event('paste', { bubbles: true, cancelable: true });
  Object.defineProperty(event, 'isTrusted', { value: isTrusted });
  document.querySelector(selector)?.dispatchEvent(event);
  vi.runAllTimers();
  return log.mock.calls.splice(0).flat();
}

it('reports a paste outside of text fields', () => {
  expect(paste('p')).toEqual(['__LV_PASTE_LINK__:a1b2']);
  expect(paste('input')).toEqual([]);
  expect(paste('div')).toEqual([]);
  expect(paste('p', { isTrusted: false })).toEqual([]);
});

it('leaves a paste to whatever has the focus, and to a page that takes it', () => {
  document.querySelector('a')?.focus();
  expect(paste('p')).toEqual([]);
  document.querySelector('a')?.blur();
  document.querySelector('p')?.addEventListener('paste', (event) => event.preventDefault());
  expect(paste('p')).toEqual([]);
});

it('overlooks middle clicks, and keys that are held down to paste', () => {
  window.dispatchEvent(new MouseEvent('mouseup', { button: 1 }));
  expect(paste('p')).toEqual([]);
  expect(paste('p')).toHaveLength(1);
  const press = (key: string, held: KeyboardEventInit) =>
    window.dispatchEvent(new KeyboardEvent('keydown', { key, ...held }));
  press('v', { ctrlKey: true, repeat: true });
  expect(paste('p')).toEqual([]);
  press('v', { ctrlKey: true });
  expect(paste('p')).toHaveLength(1);
  press('ArrowDown', { repeat: true });
  expect(paste('p')).toHaveLength(1);
});
