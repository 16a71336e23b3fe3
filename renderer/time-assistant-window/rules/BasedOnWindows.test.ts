import type { DayTimeline } from '@common/time-assistant/records/day';
import type { GuessRule } from '@common/time-assistant/records/rules';
import type { ApiReply } from '@common/requests/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord } from '@shared/testing/records';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { SuggestedLogItem } from '../shared/records';
import { useTimeAssistantStore } from '../store/time-assistant-store';
import BasedOnWindows from './BasedOnWindows.vue';

const window = (appName: string, windowTitle: string, ms: number, ruleMatched = false) => ({
  appName,
  windowTitle,
  urlBucket: null,
  ms: ms * 60_000,
  matched: false,
  ruleMatched,
});
const sources = {
  items: [
    window('Easel', 'Homepage – Acme Corp', 40, true),
    window('Mail', 'Acme Corp: the offer', 10),
    window('Mail', '', 5),
  ],
  more: 2,
};
const item = {
  id: 'sug-1',
  title: 'Homepage',
  guessInfo: { confidenceLabel: 'Your rule: Acme', reason: 'in a window title, 40m', sources },
  guessSources: sources,
} as SuggestedLogItem;

let stored: GuessRule[];
let bridge: ReturnType<typeof createTestBridge>;
let answer: (reply: ApiReply) => void;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  setActivePinia(createPinia());
  stored = [];
  bridge = createTestBridge({
    aiGetState: async () => ({ policy: 'on', enabled: true, accounts: {} }),
    aiCheckSite: async () => false,
    aiClaimLimitCheck: async () => false,
    aiReport: async () => true,
    apiRequest: () => new Promise<ApiReply>((resolve) => (answer = resolve)),
    getTimeAssistantRules: async () => [...stored],
    saveTimeAssistantRules: async (_account, rules) => (stored = rules),
    previewTimeAssistantRules: async (_day, _account, rules) =>
      rules.map(() => ({ matches: 2, wins: 1, error: null, slow: false, calendar: false })),
  });
  useAccountStore().setCurrentAccount(accountRecord('a'), true);
  useTimeAssistantStore().timeline = { accountUuid: 'a' } as DayTimeline;
});
afterEach(() => document.body.replaceChildren());

async function open(more = {}) {
  const props = { item, projectId: '7', projectName: 'Shop', task: null, ...more };
  const part = mount(BasedOnWindows, { props, attachTo: document.body });
  async function settle(): Promise<void> {
    await flushPromises();
    vi.advanceTimersByTime(250);
    await flushPromises();
  }
  await settle();
  return {
    part,
    settle,
    text: () => part.text().replace(/\s+/g, ' '),
    field: () => part.get<HTMLInputElement>('input').element,
    async press(name: string) {
      const button = part.findAll('button').find((one) => one.text().includes(name));
      if (!button) throw new Error(`No "${name}" in "${part.text()}"`);
      await button.trigger('click');
      await settle();
    },
    async type(text: string) {
      await part.get('input').setValue(text);
      await settle();
    },
  };
}

it('tells what the project rests on, and makes a rule of what the windows share', async () => {
  const { text, press, field, part } = await open();
  expect(text()).toBe('Your rule: Acme · in a window title, 40m · Based on Create rule…');
  await press('Based on');
  expect(text()).toContain('40mEaselHomepage – Acme Corp· rule');
  expect(text()).toContain('5mMailNo window title');
  expect(text()).toContain('and 2 more');

  await press('Create rule…');
  expect(field().value).toBe('Acme Corp');
  expect(document.activeElement).toBe(field());
  expect(text()).toContain('then ShopWould match 2 suggestions today. 1 of them goes to a rule');
  // Made in another window meanwhile.
  stored = [{ id: 'other' } as GuessRule];
  await press('Save rule');
  expect(stored).toMatchObject([
    { id: 'other' },
    { field: 'title', matchType: 'contains', pattern: 'Acme Corp', target: { projectId: '7' } },
  ]);
  expect(part.get('[role="status"]').text()).toContain('Rule saved.');
  expect(document.activeElement?.textContent).toContain('Create rule…');
});

it('saves nothing that makes no rule, and says what was refused', async () => {
  const { text, press, type, part } = await open();
  await press('Create rule…');
  await type(' ');
  expect(text()).toContain('Enter the text to look for.');
  await part.get('input').trigger('keydown', { key: 'Enter' });
  expect(bridge.desktop.saveTimeAssistantRules).not.toHaveBeenCalled();
  await type('Acme');
  const refusal = new Error('An account can have up to 200 rules.');
  bridge.desktop.saveTimeAssistantRules.mockRejectedValueOnce(refusal);
  await press('Save rule');
  expect(part.get('[role="alert"]').text()).toBe(refusal.message);

  // It takes the signs back that are being composed.
  const composing = { key: 'Escape', isComposing: true, bubbles: true };
  part.get('input').element.dispatchEvent(new KeyboardEvent('keydown', composing));
  await flushPromises();
  expect(part.find('input').exists()).toBe(true);
  await part.get('input').trigger('keydown', { key: 'Escape' });
  expect(part.find('input').exists()).toBe(false);
});

it('takes a calendar entry by its title', async () => {
  const meeting = { ...item, title: 'Stand-up', guessSources: null, _isCalendarEvent: true };
  const guessInfo = { ...item.guessInfo, sources: null };
  const { text, press, field, part } = await open({ item: { ...meeting, guessInfo } });
  expect(text()).not.toContain('Based on');
  await press('Create rule…');
  expect(text()).toContain('Calendar entry title contains');
  expect(field().value).toBe('Stand-up');
  expect(part.findAll('button').map((button) => button.text())).not.toContain('Suggest pattern');
});

it('offers rules only for the account whose day it is', async () => {
  useTimeAssistantStore().timeline = { accountUuid: 'b' } as DayTimeline;
  const { press, part } = await open();
  await press('Based on');
  expect(part.findAll('button')).toHaveLength(1);
  const range = { id: null, startTime: '', duration: 1, description: '' };
  expect((await open({ item: range })).text()).toBe('');
});

const says = (pattern: string): ApiReply => {
  const delta = JSON.stringify({ field: 'title', pattern });
  const body = `data: ${JSON.stringify({ type: 'text-delta', delta })}\n`;
  return { status: 200, statusText: '', headers: {}, body };
};

it('lets the AI find the text, but keeps what somebody typed meanwhile', async () => {
  const { text, press, type, field, settle } = await open();
  await press('Create rule…');
  await press('Suggest pattern');
  await type('My own');
  answer(says('Homepage'));
  await settle();
  expect(field().value).toBe('My own');
  await press('Use “Homepage”');
  expect(field().value).toBe('Homepage');
  expect(text()).toContain('Suggested by AI. Check what it matches below.');
  // What the windows share is offered again, since it is something else.
  await press('Suggest pattern');
  expect(text()).toContain('Shared by 2 of the 2 windows here.');
});
