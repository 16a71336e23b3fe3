import path from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = fileURLToPath(new URL('..', import.meta.url));
export const appFolder = path.join(root, 'dist/app');
export const runnerFile = path.join(root, 'dist/dev/desktop.cjs');
/** Everything that runs from the checkout write: profiles, the local site's certificate. */
export const localFolder = path.join(root, '.local');
