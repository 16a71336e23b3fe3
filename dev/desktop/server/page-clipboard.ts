import { pathToFileURL } from 'node:url';
import { app } from '../electron/core/app/app';
import type { PageChannel } from '../electron/core/channel';
import { currentEngine } from '../electron/core/engine';
import type { Engine } from '../electron/core/engine';
import type { BrowserWindow } from '../electron/core/windows/browser-window';
import { connectClipboard } from '../electron/system/clipboard';

async function openClipboardPage(engine: Engine): Promise<PageChannel> {
  // Granting permissions refuses all others, so this page has a session of its own.
  const context = engine.browser
    .send<{ browserContextId: string }>('Target.createBrowserContext')
    .then(({ browserContextId }) => browserContextId);
  const { channel } = engine.openPage(context);
  await engine.browser.send('Browser.grantPermissions', {
    permissions: ['clipboardReadWrite', 'clipboardSanitizedWrite'],
    browserContextId: await context,
  });
  await channel.send('Page.enable');
  const loaded = new Promise<void>((resolve) => {
    channel.on('Page.loadEventFired', resolve);
  });
  void channel.send('Runtime.runIfWaitingForDebugger');
  // Only pages from a secure place have a clipboard, and files count as such.
  await channel.send('Page.navigate', { url: pathToFileURL('/').href });
  await loaded;
  await channel.send('Emulation.setFocusEmulationEnabled', { enabled: true });
  return channel;
}

/**
 * Makes the main process and the pages share one clipboard, as they do on a desktop. Chromium
 * offers its clipboard to pages only, so a hidden one of ours reads and writes it.
 */
export function sharePageClipboard(): void {
  let page: Promise<PageChannel> | undefined;
  let hasLoaded = false;
  // Not the first window's alone: it may wait hidden until somebody wants it.
  const follow = (_event: object, { webContents }: BrowserWindow): void => {
    webContents.once('did-finish-load', () => {
      hasLoaded = true;
      app.off('browser-window-created', follow);
    });
  };
  app.on('browser-window-created', follow);
  const run = async (expression: string): Promise<string> => {
    const engine = currentEngine();
    if (!engine) return '';
    page ??= openClipboardPage(engine);
    const { result } = await (
      await page
    ).send<{ result: { value?: string } }>('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      returnByValue: true,
    });
    return result.value ?? '';
  };
  connectClipboard({
    read: async () => {
      // Nobody has copied anything yet, and the hidden page would delay the first window.
      if (!page && !hasLoaded) return '';
      return run('navigator.clipboard.readText()');
    },
    write: async (text) => {
      await run(`navigator.clipboard.writeText(${JSON.stringify(text)})`);
    },
  });
}
