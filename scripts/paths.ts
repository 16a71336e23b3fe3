import path from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = fileURLToPath(new URL('..', import.meta.url));
export const distFolder = path.join(root, 'dist');
/** Everything that runs from the checkout write: profiles, the local site's certificate. */
export const localFolder = path.join(root, '.local');
