import { expect, it, vi } from 'vitest';
import { whenComposed } from './typing-rest';

it('waits for the word that is being composed, and for none whose field has gone', async () => {
  const field = document.body.appendChild(document.createElement('input'));
  const tell = (event: Event) => field.dispatchEvent(event);
  const press = (isComposing: boolean) =>
    tell(new KeyboardEvent('keydown', { key: 'a', isComposing, bubbles: true }));
  const isWaiting = async () => {
    const done = vi.fn();
    void whenComposed().then(done);
    await new Promise(setImmediate);
    return done.mock.calls.length === 0;
  };
  press(false);
  tell(new CompositionEvent('compositionstart', { bubbles: true }));
  press(true);
  expect(await isWaiting()).toBe(true);
  // The next key is pressed elsewhere.
  press(false);
  expect(await isWaiting()).toBe(false);
});
