import { useToasts } from '@shared/kit/dialogs/useToasts';
import { createTabWindowTestBridge } from '@shared/testing/bridge';
import { expect, it } from 'vitest';
import { forwardToasts } from './overlay-toast';

it('hands the page’s own toasts to the overlay, which lies over the tabs', () => {
  const { sent } = createTabWindowTestBridge();
  const { warning, toasts } = useToasts();
  warning('Before');
  forwardToasts();
  warning('After', { duration: 0 });
  expect(sent.map(({ channel, args }) => [channel, args[0]])).toEqual([
    ['tab-window-toast', { message: 'Before', variant: 'warning', duration: 5000 }],
    ['tab-window-toast', { message: 'After', variant: 'warning', duration: 0 }],
  ]);
  expect(toasts.value).toEqual([]);
});
