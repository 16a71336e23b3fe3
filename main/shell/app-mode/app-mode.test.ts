import { describe, expect, it } from 'vitest';
import { appsForSelection, capabilitiesFor, resolveAppMode, selectionForApps } from './app-mode';

const accounts = [{}];

describe('resolveAppMode', () => {
  it.each([
    ['nothing asked for', {}, { mode: 'both', source: 'default', coercedFrom: null }],
    [
      'the environment wins over the settings',
      {
        environment: { LV_APP_MODE: 'timer' },
        settings: { appMode: 'desktop' as const },
        accounts,
      },
      { mode: 'timer', source: 'env', coercedFrom: null },
    ],
    [
      'a mode without tabs needs an account to work with',
      { environment: { LV_APP_MODE: 'timer' } },
      { mode: 'both', source: 'env', coercedFrom: 'timer' },
    ],
    [
      'a start that died falls back to the mode that always comes up',
      { settings: { appMode: 'doceditor' as const }, accounts, bootPending: true },
      { mode: 'both', source: 'settings', coercedFrom: 'doceditor' },
    ],
    [
      'an unknown text in the environment is not backed up by the settings',
      { environment: { LV_APP_MODE: 'tabs' }, settings: { appMode: 'desktop' as const }, accounts },
      { mode: 'both', source: 'env', coercedFrom: 'tabs' },
    ],
  ])('%s', (_name, input, expected) => {
    expect(resolveAppMode({ environment: {}, ...input })).toMatchObject(expected);
  });

  it.each([
    ['0', true, false],
    ['1', false, true],
    ['yes', false, false],
    [undefined, undefined, true],
  ])(
    'LV_DOCUMENT_EDITOR %j with the setting %j runs the document editor: %j',
    (variable, documentEditorEnabled, expected) => {
      const resolution = resolveAppMode({
        environment: { LV_DOCUMENT_EDITOR: variable },
        settings: { documentEditorEnabled },
      });
      expect(resolution.documentEditor).toBe(expected);
    },
  );
});

describe('app selection', () => {
  it.each([
    [{ lumivane: true, timer: true, documentEditor: false }, 'both'],
    [{ lumivane: true, timer: false, documentEditor: true }, 'desktop'],
    [{ lumivane: false, timer: true, documentEditor: false }, 'timer'],
    [{ lumivane: false, timer: false, documentEditor: true }, 'doceditor'],
  ])('%j runs as %s and reads back the same', (selection, mode) => {
    const chosen = selectionForApps(selection);
    expect(chosen?.mode).toBe(mode);
    expect(appsForSelection({ mode, documentEditor: selection.documentEditor })).toEqual(selection);
  });

  it('counts a switch only when it is exactly true', () => {
    expect(selectionForApps({ lumivane: 1, timer: 'yes' })).toBeNull();
  });
});

it('gives the capabilities of "both" for a text that is no mode, read-only', () => {
  expect(capabilitiesFor('constructor')).toEqual(capabilitiesFor('both'));
  expect(Object.isFrozen(capabilitiesFor('both'))).toBe(true);
});
