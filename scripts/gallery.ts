import path from 'node:path';
import { createServer } from 'vite';
import { root } from './paths';

const server = await createServer({ configFile: path.join(root, 'dev/gallery/vite.config.ts') });
await server.listen();
server.printUrls();
