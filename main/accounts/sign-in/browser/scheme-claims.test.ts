import { expect, it } from 'vitest';
import { createSchemeClaims } from './scheme-claims';

function setUp({ isHandler = false, accepts = true, keeps = false } = {}) {
  const system = { isHandler };
  const claims = createSchemeClaims({
    linkHandler: {
      check: () => Promise.resolve(system.isHandler),
      claim: () => Promise.resolve((system.isHandler = accepts)),
      release: () => Promise.resolve(void (system.isHandler = false)),
    },
    loadSettings: () => Promise.resolve(null),
    keepForDocumentEditor: () => keeps,
    log: () => {},
  });
  const claim = async () => {
    const claimed = await claims.claim();
    return claimed.ok ? claimed.release : () => expect.unreachable();
  };
  return { system, claims, claim };
}

const settled = (): Promise<void> => new Promise((resolve) => setImmediate(resolve));

it('takes the links for as long as somebody needs them', async () => {
  const { system, claims, claim } = setUp();
  const [first, second] = [await claim(), await claim()];
  first();
  first();
  await settled();
  expect([system.isHandler, claims.held()]).toEqual([true, 1]);
  second();
  await settled();
  expect([system.isHandler, claims.held()]).toEqual([false, 0]);
});

it('keeps the links for a sign-in that starts as the last one ends', async () => {
  const { system, claim } = setUp();
  (await claim())();
  const release = await claim();
  await settled();
  expect(system.isHandler).toBe(true);
  release();
  await settled();
  expect(system.isHandler).toBe(false);
});

it.each([
  ['an app that had them before', { isHandler: true }],
  ['the document editor', { keeps: true }],
])('leaves the links to %s', async (_name, given) => {
  const { system, claim } = setUp(given);
  (await claim())();
  await settled();
  expect(system.isHandler).toBe(true);
});

it('says when the system refuses', async () => {
  expect(await setUp({ accepts: false }).claims.claim()).toEqual({ ok: false });
});
