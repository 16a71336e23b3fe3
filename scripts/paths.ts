import path from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = fileURLToPath(new URL('..', import.meta.url));
/** People who share one checkout each build, test and start in folders of their own. An empty name means none. */
export const distFolder = path.resolve(process.env.LUMIVANE_DIST || path.join(root, 'dist'));
/** Everything that runs from the checkout write: profiles, the local site's certificate. */
export const localFolder = path.resolve(process.env.LUMIVANE_LOCAL || path.join(root, '.local'));
