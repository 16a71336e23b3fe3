import { fileURLToPath } from 'node:url';
import tailwind from '@tailwindcss/vite';
import vue from '@vitejs/plugin-vue';
import { defineConfig, type Plugin } from 'vite';

const fromRoot = (path: string) => fileURLToPath(new URL(`../../${path}`, import.meta.url));

/** The stylesheet is made from the files that it found at first; a new story brings new classes. */
const restyleForNewStories: Plugin = {
  name: 'restyle-for-new-stories',
  configureServer(server) {
    server.watcher.on('add', () => {
      const modules = server.moduleGraph.getModulesByFile(fromRoot('dev/gallery/gallery.css'));
      for (const module of modules ?? []) void server.reloadModule(module);
    });
  },
};

export default defineConfig({
  root: fromRoot('dev/gallery'),
  cacheDir: fromRoot('node_modules/.vite/gallery'),
  plugins: [vue(), tailwind(), restyleForNewStories],
  resolve: {
    alias: { '@common': fromRoot('common'), '@shared': fromRoot('renderer/shared') },
  },
  server: { host: '127.0.0.1', fs: { allow: [fromRoot('.')] } },
});
