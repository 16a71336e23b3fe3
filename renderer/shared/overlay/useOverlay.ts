import type { ArgsOf, EventArgs } from '@common/bridge/by-channel';
import type { OverlayName, overlays } from '@common/bridge/overlays';
import { onBeforeUnmount, onMounted } from 'vue';
import { typeKey } from './type-key';

type Received = EventArgs<never, (typeof overlays)[OverlayName]>;

/** Messages can come without a payload: it counts as an empty one. */
type Payload<Channel extends keyof Received> = Partial<ArgsOf<Received, Channel>[0]>;

/**
 * What the page of every overlay does: it follows the theme of the tabbed window, and says that it
 * is ready once it is mounted and listens.
 */
export function useOverlay(name: OverlayName) {
  const { channels } = window.desktop;
  const endings: (() => void)[] = [];

  function listen<Channel extends keyof Received>(
    channel: Channel,
    listener: (payload: Payload<Channel>) => void,
  ): void {
    // The compiler can't look up the payload of a channel that it doesn't know yet.
    const end = channels.on(channel, (_sender, ...[payload]: unknown[]) =>
      listener((payload ?? {}) as Payload<Channel>),
    );
    endings.push(end);
  }

  /** The view goes away only when its page shows nothing, so that it shows nothing old later. */
  function whenCleared(hide: () => void): void {
    listen(`${name}-clear`, ({ token }) => {
      hide();
      // By the second frame the empty page has been painted.
      requestAnimationFrame(() =>
        // Goes back as it came: the main process knows its tokens.
        requestAnimationFrame(() => channels.send(`${name}-cleared`, { token: token as number })),
      );
    });
  }

  function applyTheme(theme: unknown): void {
    document.documentElement.classList.toggle('dark', theme === 'dark');
  }

  listen(`${name}-typed`, ({ keys = [] }) => {
    keys.forEach(typeKey);
    channels.send(`${name}-took-keys`);
  });
  listen(`${name}-theme-changed`, ({ theme }) => applyTheme(theme));
  onMounted(() => channels.send(`${name}-ready`));
  onBeforeUnmount(() => endings.forEach((end) => end()));

  return { listen, whenCleared, applyTheme, send: channels.send };
}
