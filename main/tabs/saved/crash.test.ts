import { CrashStage } from '@main/data/crash/crash-stage';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { TabStateManager } from './tab-state-manager';

let stage: CrashStage;
beforeAll(async () => {
  stage = await CrashStage.build(new URL('crash-scene.ts', import.meta.url));
});
afterAll(() => stage.remove());

const KEPT = JSON.stringify({
  acme: { tabs: [{ id: 'kept', url: 'https://acme.lumivane.example/kept' }] },
});

it.each([
  ['a whole file', { 'tab-state.json': KEPT, 'tab-state.json.bak': '{}' }],
  ['a damaged file with its backup', { 'tab-state.json': '{"acme', 'tab-state.json.bak': KEPT }],
])(
  'keeps every tab that was saved, from %s on',
  async (_what, files) => {
    const kills = await stage.killAtEveryChange(
      'tabs',
      async (home) => {
        for (const [name, text] of Object.entries(files)) await writeFile(join(home, name), text);
      },
      async ({ path, acknowledged }) => {
        const next = new TabStateManager({ folder: path, log() {}, isQuitting: () => false });
        const ids = next.getAccountTabState('acme')?.tabs.map(({ id }) => id) ?? [];
        const saved = acknowledged.at(-1)?.split(',') ?? ['kept'];
        // The list that was being written may be there already.
        expect(ids.slice(0, saved.length)).toEqual(saved);
      },
    );
    expect(kills).toBeGreaterThan(8);
  },
  20_000,
);
