import { post } from '../channel';
import type { PageChannel } from '../channel';

const transport = 'tellFeatures';

/** Runs in a page before its own scripts, so it may use nothing from outside its own body. */
function reportFeatures(name: string): void {
  const scope = window as unknown as Record<string, ((text: string) => void) | undefined>;
  const tell = scope[name];
  if (!tell) return;
  delete scope[name];
  window.open = new Proxy(window.open, {
    apply(open, self, options: Parameters<typeof window.open>) {
      tell(String(options[2] ?? ''));
      try {
        return Reflect.apply(open, self, options);
      } finally {
        tell('');
      }
    },
  });
}

/**
 * What a page writes of the window that it is just opening: the app hears these words, while the browser
 * tells only what it understood by them.
 */
export function readWrittenFeatures(channel: PageChannel): () => string {
  let written = '';
  const source = `(${reportFeatures.toString()})(${JSON.stringify(transport)})`;
  post(channel, 'Runtime.addBinding', { name: transport });
  post(channel, 'Page.addScriptToEvaluateOnNewDocument', { source });
  channel.on('Runtime.bindingCalled', ({ name, payload }: { name: string; payload: string }) => {
    if (name === transport) written = payload;
  });
  return () => written;
}
