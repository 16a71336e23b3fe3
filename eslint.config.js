import js from '@eslint/js';
import vue from 'eslint-plugin-vue';
import tseslint from 'typescript-eslint';
import vueParser from 'vue-eslint-parser';
import { rooms } from './scripts/rooms.mjs';

/** A rejected promise that nobody looks at is a lost write. */
const noLostPromises = { '@typescript-eslint/no-floating-promises': 'error' };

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
    rules: noLostPromises,
  },
  {
    files: ['renderer/**/*.{ts,vue}'],
    languageOptions: {
      parserOptions: {
        project: './tsconfig.pages.json',
        tsconfigRootDir: import.meta.dirname,
        extraFileExtensions: ['.vue'],
      },
    },
    rules: noLostPromises,
  },
  {
    // The problem report and the log viewer know nothing of the console. The pages' own lines stay.
    files: ['main/**/*.ts'],
    ignores: ['**/*.test.ts', 'main/shared/logger/**', 'main/tabs/page-scripts/**'],
    rules: { 'no-console': 'error' },
  },
  {
    files: ['common/**/*.ts'],
    ignores: ['**/*.test.ts'],
    rules: {
      'no-restricted-globals': ['error', 'window', 'document', 'localStorage', 'process', 'Buffer'],
    },
  },
  {
    files: ['{common,main,preload,renderer,dev}/**/*.{ts,vue}'],
    // What only tests use stands beside what it tests.
    ignores: ['**/*.test.ts', '**/testing.ts', '**/testing/**'],
    plugins: { app: { rules: { rooms } } },
    rules: { 'app/rooms': 'error' },
  },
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
