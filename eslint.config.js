import js from '@eslint/js';
import vue from 'eslint-plugin-vue';
import tseslint from 'typescript-eslint';
import vueParser from 'vue-eslint-parser';

/**
 * Who may import whom. Each room lists what it may not reach; files say `@common/…`, `@main/…`
 * when they leave their own folder, so a pattern a room is enough.
 */
const pages = ['@shared/*', '**/renderer/**'];
const mainProcess = ['@main/*', '**/main/**'];
const development = ['@dev/*', '**/dev/**', '**/tests/**'];
const desktop = ['electron', 'node:*', 'fs', 'path', 'os', 'crypto'];

function room(files, forbidden, message, ignores = []) {
  return {
    files,
    ignores: ['**/*.test.ts', ...ignores],
    rules: {
      'no-restricted-imports': ['error', { patterns: [{ group: forbidden, message }] }],
    },
  };
}

export default tseslint.config(
  { ignores: ['dist/', 'node_modules/', '.local/'] },
  js.configs.recommended,
  tseslint.configs.recommended,
  { files: ['**/*.vue'], extends: [vue.configs['flat/recommended']] },
  {
    files: ['**/*.vue'],
    languageOptions: {
      parser: vueParser,
      parserOptions: { parser: tseslint.parser, extraFileExtensions: ['.vue'] },
    },
  },
  {
    files: ['**/*.{ts,vue}'],
    rules: {
      // The compiler knows every name; it also knows the globals of each room.
      'no-undef': 'off',
      '@typescript-eslint/consistent-type-imports': 'error',
      '@typescript-eslint/no-non-null-assertion': 'error',
      '@typescript-eslint/no-unused-vars': [
        'error',
        { argsIgnorePattern: '^_', ignoreRestSiblings: true, caughtErrors: 'none' },
      ],
      eqeqeq: ['error', 'always', { null: 'ignore' }],
    },
  },
  {
    files: ['**/*.vue'],
    rules: {
      'vue/multi-word-component-names': 'off',
      'vue/require-default-prop': 'off',
      // Layout is prettier's.
      'vue/html-indent': 'off',
      'vue/html-self-closing': 'off',
      'vue/html-closing-bracket-newline': 'off',
      'vue/max-attributes-per-line': 'off',
      'vue/singleline-html-element-content-newline': 'off',
      'vue/multiline-html-element-content-newline': 'off',
      'vue/first-attribute-linebreak': 'off',
      'vue/attributes-order': 'off',
    },
  },
  {
    files: ['**/*.mjs', 'eslint.config.js'],
    languageOptions: { globals: { console: 'readonly', process: 'readonly', URL: 'readonly' } },
  },
  {
    files: ['main/**/*.ts', 'preload/**/*.ts', 'dev/{desktop,site}/**/*.ts', 'tests/**/*.ts'],
    ignores: ['**/*.d.ts'],
    languageOptions: {
      parser: tseslint.parser,
      // Half the time that the project service takes.
      parserOptions: { project: './tsconfig.json', tsconfigRootDir: import.meta.dirname },
    },
    rules: {
      // A rejected promise that nobody looks at is a lost write.
      '@typescript-eslint/no-floating-promises': 'error',
    },
  },
  {
    files: ['common/**/*.ts'],
    ignores: ['**/*.test.ts'],
    rules: {
      'no-restricted-globals': ['error', 'window', 'document', 'localStorage', 'process', 'Buffer'],
    },
  },
  room(
    ['common/**'],
    [...pages, ...mainProcess, ...development, ...desktop, 'vue', 'pinia', '@preload/*'],
    'common/ is pure TypeScript and imports only common/.',
  ),
  room(
    ['main/**'],
    [...pages, ...development, 'vue', 'pinia'],
    'The main process imports main/ and common/.',
  ),
  room(
    ['main/shared/**'],
    [...pages, ...development, '@main/*', 'vue', 'pinia'],
    'main/shared/ stands under every subsystem and imports only common/.',
  ),
  room(
    ['preload/**'],
    [...pages, ...mainProcess, ...development],
    'preload/ imports common/bridge.',
  ),
  room(
    ['renderer/**'],
    [...mainProcess, ...development, ...desktop],
    'Pages reach the main process through window.desktop alone.',
  ),
  room(
    ['dev/desktop/**'],
    [...pages, ...mainProcess],
    'The development desktop runs the built app and knows only its bridge.',
  ),
  room(
    ['dev/site/**'],
    [...pages, ...mainProcess, '@common/*', '@preload/*'],
    'The local site knows nothing of the app.',
  ),
  {
    // Declared once, in the bridge's table.
    files: ['main/**/*.ts', 'renderer/**/*.{ts,vue}'],
    ignores: ['**/*.test.ts', 'main/shared/registration.ts'],
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector: "CallExpression[callee.object.name='ipcMain']",
          message: 'Register through main/shared/registration: it checks the sender and the types.',
        },
      ],
    },
  },
);
