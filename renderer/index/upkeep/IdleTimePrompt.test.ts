import { createTestBridge } from '@shared/testing/bridge';
import { mount } from '@vue/test-utils';
import { expect, it } from 'vitest';
import { nextTick } from 'vue';
import type { IdleEntry, IdlePrompt } from './idle-records';
import IdleTimePrompt from './IdleTimePrompt.vue';

const local: IdleEntry = {
  _id: '1',
  name: 'Plan',
  uuid: 'a',
  isSynced: false,
  lumivaneTimerId: null,
  timeAtIdle: 0,
};
const synced: IdleEntry = { ...local, _id: '2', name: 'Design', uuid: 'b', isSynced: true };
const at = (text: string): number => new Date(text).getTime();
const prompt = (...entries: IdleEntry[]): IdlePrompt => ({
  since: at('2027-03-04T17:42'),
  until: at('2027-03-04T18:20'),
  entries,
});

function open(props: { prompt: IdlePrompt; applying?: boolean }) {
  createTestBridge();
  const wrapper = mount(IdleTimePrompt, {
    props: { ...props, accountNames: { a: 'Acme', b: 'Beta' } },
  });
  const button = (name: string) =>
    [...document.querySelectorAll('button')].find(
      ({ textContent }) => textContent?.trim() === name,
    );
  const radios = () => [...document.querySelectorAll<HTMLInputElement>('input[type="radio"]')];
  return { wrapper, button, radios, text: () => document.body.textContent ?? '' };
}

it('asks for each timer what should happen to its time', async () => {
  const { wrapper, button, radios, text } = open({ prompt: prompt(local, synced) });
  expect(text()).toContain('You were away for 38m');
  expect(text()).toContain('Each timer below has its own choice.');
  expect(text()).toContain('Synced with Lumivane · Beta');
  expect(radios().map(({ value, checked }) => (checked ? `(${value})` : value))).toEqual([
    '(keep)',
    'discard',
    'discard-continue',
    'log-entry',
    '(keep)',
    'stop-at-idle',
  ]);
  radios()[5]?.click();
  await nextTick();
  button('Apply')?.click();
  button('Keep all')?.click();
  expect(wrapper.emitted()).toMatchObject({
    apply: [[{ 1: 'keep', 2: 'stop-at-idle' }]],
    dismiss: [[]],
  });

  await wrapper.setProps({ prompt: prompt(synced) });
  expect(radios().map(({ checked }) => checked)).toEqual([true, false]);
  expect(text()).not.toContain('Beta');
  await wrapper.setProps({ shownAccount: 'a' });
  expect(text()).toContain('Beta');
});

it('takes no other answer while one is applied', async () => {
  const { button, radios } = open({ prompt: prompt(local), applying: true });
  await nextTick();
  const controls = [...radios(), button('Apply'), button('Keep all')];
  expect(controls.map((control) => control?.disabled)).toEqual(controls.map(() => true));
});

it('names the days when the person came back on another one', () => {
  const overNight = { ...prompt(local), until: at('2027-03-05T09:10') };
  expect(open({ prompt: overNight }).text()).toMatch(/From Thu.* to Fri/);
});
