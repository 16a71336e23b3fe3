import { expect, it } from 'vitest';
import { createSchemeClaims } from './scheme-claims';

function setUp({ isHandler = false, accepts = true, keeps = false } = {}) {
  const system = { isHandler };
  const claims = createSchemeClaims({
    app: {
      isDefaultProtocolClient: () => system.isHandler,
      setAsDefaultProtocolClient: () => (system.isHandler = accepts),
      removeAsDefaultProtocolClient: () => !(system.isHandler = false),
    },
    registrationArgs: [],
    loadSettings: () => Promise.resolve(null),
    keepForDocumentEditor: () => keeps,
    log: () => {},
  });
  const claim = () => {
    const claimed = claims.claim();
    return claimed.ok ? claimed.release : () => expect.unreachable();
  };
  return { system, claims, claim };
}

const settled = (): Promise<void> => new Promise((resolve) => setImmediate(resolve));

it('takes the links for as long as somebody needs them', async () => {
  const { system, claims, claim } = setUp();
  const [first, second] = [claim(), claim()];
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
  claim()();
  const release = claim();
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
  claim()();
  await settled();
  expect(system.isHandler).toBe(true);
});

it('says when the system refuses', () => {
  expect(setUp({ accepts: false }).claims.claim()).toEqual({ ok: false });
});
