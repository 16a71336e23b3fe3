import type { EventEmitter } from 'node:events';
import type Module from 'node:module';
import { playsForeground, type PlayedWindow } from '../system/foreground-window';

interface UtilityFacts {
  modulePath: string;
  platform: string;
  versions: Record<string, string>;
  resourcesPath: string;
  playsForeground: boolean;
}

/**
 * Begins a utility process: dresses it as Electron does and runs the app's script. It travels as
 * source text, so it may use nothing from outside itself.
 */
function beginUtility(
  require: NodeJS.Require,
  load: (address: string) => Promise<unknown>,
  facts: UtilityFacts,
): void {
  const define = (name: string, value: unknown): void => {
    Object.defineProperty(process, name, { value, configurable: true, enumerable: true });
  };
  define('type', 'utility');
  define('platform', facts.platform);
  define('versions', facts.versions);
  define('resourcesPath', facts.resourcesPath);

  const { EventEmitter: Emitter } = require('node:events') as { EventEmitter: typeof EventEmitter };
  const parentPort = Object.assign(new Emitter(), {
    // Wrapped, since a channel takes no bare undefined or null.
    postMessage: (message: unknown) => void process.send?.([message]),
  });
  define('parentPort', parentPort);
  process.once('disconnect', () => process.exit());
  // Messages wait for whoever listens first, and the process lives as long as somebody does.
  const { channel } = process;
  channel?.unref();
  const receive = (message: [unknown] | { foreground: PlayedWindow | null }): void => {
    if (Array.isArray(message)) parentPort.emit('message', { data: message[0], ports: [] });
    else {
      inFront = message.foreground;
      told += 1;
    }
  };
  parentPort.on('newListener', (name) => {
    if (name !== 'message' || parentPort.listenerCount('message') > 0) return;
    process.on('message', receive);
    channel?.ref();
  });
  parentPort.on('removeListener', (name) => {
    if (name !== 'message' || parentPort.listenerCount('message') > 0) return;
    process.off('message', receive);
    channel?.unref();
  });

  // Stands for the package that tells of the window in front.
  let inFront: PlayedWindow | null = null;
  let told = 0;
  let seen = 0;
  /** After the word to the app of what was seen. */
  const tellSeen = (): void => void process.send?.({ seen });
  const ActiveWindow = {
    initialize: () => undefined,
    requestPermissions: () => true,
    getActiveWindow: () => {
      if (seen !== told) setImmediate(tellSeen);
      seen = told;
      if (inFront) return inFront;
      throw new Error('No active window');
    },
  };

  type Load = (request: string, ...rest: unknown[]) => unknown;
  const loader = require('node:module') as typeof Module & { _load: Load };
  const usualLoad = loader._load;
  loader._load = (request, ...rest) => {
    if (/^electron(\/\w+)?$/.test(request))
      throw new Error('This desktop has nothing of Electron in a utility process');
    if (facts.playsForeground && request === '@paymoapp/active-window') return { ActiveWindow };
    return usualLoad(request, ...rest);
  };

  const { resolve } = require('node:path') as { resolve: (file: string) => string };
  const { pathToFileURL } = require('node:url') as { pathToFileURL: (file: string) => URL };
  load(pathToFileURL(resolve(facts.modulePath)).href).catch((error: unknown) => {
    console.error(error);
    process.exit(1);
  });
}

export function utilitySource(modulePath: string): string {
  const facts: UtilityFacts = {
    modulePath,
    platform: process.platform,
    versions: process.versions as Record<string, string>,
    resourcesPath: process.resourcesPath,
    playsForeground: playsForeground(),
  };
  // Build tools rewrite imports, and wrap named functions in a helper, that only they know.
  const helper = 'const __name = (item) => item; const load = (address) => import(address);';
  return `{${helper}(${String(beginUtility)})(require, load, ${JSON.stringify(facts)});}`;
}
