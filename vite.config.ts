import tailwindcss from '@tailwindcss/vite';
import vue from '@vitejs/plugin-vue';
import { existsSync, readdirSync } from 'node:fs';
import path from 'node:path';
import { fileURLToPath } from 'node:url';
import { defineConfig, type Plugin } from 'vite';
import { CONTENT_POLICY } from './common/content-policy';

const root = fileURLToPath(new URL('.', import.meta.url));
const pagesFolder = path.join(root, 'renderer');

/** Every folder of `renderer/` with an index.html is a window's page. */
export function pages(): Record<string, string> {
  const names = readdirSync(pagesFolder).filter((name) =>
    existsSync(path.join(pagesFolder, name, 'index.html')),
  );
  return Object.fromEntries(
    names.map((name) => [name, path.join(pagesFolder, name, 'index.html')]),
  );
}

/** A policy header does not reach pages that load from files, so each page carries it itself. */
function contentPolicy(): Plugin {
  return {
    name: 'content-policy',
    transformIndexHtml: () => [
      {
        tag: 'meta',
        attrs: { 'http-equiv': 'Content-Security-Policy', content: CONTENT_POLICY },
        injectTo: 'head-prepend',
      },
    ],
  };
}

/**
 * Text that is laid out before its font is there is laid out twice, so the fonts load while the
 * page's scripts do.
 */
function earlyFonts(): Plugin {
  const load =
    'for (const weight of [400, 500, 600]) document.fonts.load(`${weight} 1em "Inter Latin"`)';
  return {
    name: 'early-fonts',
    transformIndexHtml: () => [{ tag: 'script', children: load, injectTo: 'body-prepend' }],
  };
}

/** Nothing shows before the styles are read that stand above it, nor before a script that waits for them. */
const STYLES_PLACE = '<!-- styles -->';

/** A page that draws its frame by itself says where its styles go, so that the frame shows at once. */
function stylesBelowFrame(): Plugin {
  const early = /\s*<link rel="stylesheet"[^>]*>|\s*<script>for \(const weight[^<]*<\/script>/g;
  return {
    name: 'styles-below-frame',
    transformIndexHtml: {
      order: 'post',
      handler: (html) =>
        html.includes(STYLES_PLACE)
          ? html.replace(early, '').replace(STYLES_PLACE, (html.match(early) ?? []).join('').trim())
          : html,
    },
  };
}

/**
 * A window opens faster with few files: what a quarter of the pages need is one. Timers and pickers are
 * much of that, and the small windows do without, so these are a file of their own.
 */
const sharedFiles = {
  groups: [
    {
      name: 'shared',
      test: (file: string) => !/renderer\/shared\/(timers|kit\/pickers)\//.test(file),
      minShareCount: 6,
      priority: 1,
    },
    { name: 'timers-and-pickers', minShareCount: 6 },
  ],
};

/** A comment beside a component's only element would keep the attributes away that a page gives it. */
const templates = { compilerOptions: { comments: false } };

export default defineConfig({
  root: pagesFolder,
  base: './',
  publicDir: false,
  resolve: {
    alias: {
      '@common': path.join(root, 'common'),
      '@shared': path.join(root, 'renderer/shared'),
    },
  },
  plugins: [
    vue({ template: templates }),
    tailwindcss(),
    contentPolicy(),
    earlyFonts(),
    stylesBelowFrame(),
  ],
  build: {
    outDir: path.join(root, 'dist/app/renderer'),
    emptyOutDir: false,
    target: 'chrome140',
    modulePreload: { polyfill: false },
    rolldownOptions: {
      input: pages(),
      output: { codeSplitting: sharedFiles },
      checks: { pluginTimings: false },
    },
    reportCompressedSize: false,
  },
});
