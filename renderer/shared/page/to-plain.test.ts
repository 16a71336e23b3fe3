import { expect, it } from 'vitest';
import { reactive, ref } from 'vue';
import { toPlain } from './to-plain';

it('copies reactive records deeply, so that they can be cloned', () => {
  const record = reactive({ name: 'Timer', tags: ref(['a']), at: new Date(0), edit: () => {} });
  const plain = toPlain({ record, none: null, missing: undefined });
  expect(structuredClone(plain)).toEqual({
    record: { name: 'Timer', tags: ['a'], at: '1970-01-01T00:00:00.000Z' },
    none: null,
    missing: undefined,
  });
});

it('takes other objects through JSON, or leaves them out', () => {
  class Place {
    constructor(readonly self: Place | null = null) {}
  }
  const circular = new Place();
  Object.assign(circular, { self: circular });
  expect(toPlain([new Place(), circular])).toEqual([{ self: null }, null]);
});
