import type { GuessRule, RulePreview } from '@common/time-assistant/records/rules';
import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { RuleDraft } from '../shared/records';
import GuessRulesModal from './GuessRulesModal.vue';
import { useGuessRules } from './useGuessRules';

const PROJECTS = { projects: [{ id: 7, name: 'Shop', status: 'active' }], meta: {} };

const rule = (pattern: string, more: Partial<GuessRule> = {}): GuessRule => ({
  id: pattern,
  accountUuid: 'a',
  name: '',
  enabled: true,
  field: 'title',
  matchType: 'contains',
  pattern,
  target: { projectId: '7', projectName: 'Shop', taskId: null, taskName: null },
  schedule: { days: [], from: '', to: '' },
  createdAt: 1,
  updatedAt: 1,
  ...more,
});

const previewOf = ({ field }: GuessRule): RulePreview => ({
  matches: 3,
  wins: 1,
  error: null,
  slow: false,
  calendar: field === 'calendar',
});

let stored: GuessRule[];
let bridge: ReturnType<typeof createTestBridge>;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  setActivePinia(createPinia());
  stored = [rule('Acme'), rule('Stand-up', { field: 'calendar' }), rule('acme web')];
  bridge = createTestBridge({
    apiRequest: async () => jsonReply(PROJECTS),
    getTimeAssistantRules: async () => stored,
    saveTimeAssistantRules: async (_account, rules) => {
      stored = rules.map((one, place) => ({ ...one, id: one.id ?? `new-${place}` }));
      return stored;
    },
    previewTimeAssistantRules: async (_day, _account, rules) => rules.map(previewOf),
  });
  useAccountStore().setCurrentAccount(accountRecord('a'), true);
});
afterEach(() => document.body.replaceChildren());

const text = (): string => document.body.textContent?.replace(/\s+/g, ' ') ?? '';

function control<Kind extends HTMLElement>(name: string): Kind {
  const all = [...document.querySelectorAll<Kind>('button, input, select')];
  const one = all.find(
    (element) => (element.getAttribute('aria-label') ?? element.textContent?.trim()) === name,
  );
  if (!one) throw new Error(`No "${name}" in "${text()}"`);
  return one;
}

async function settle(): Promise<void> {
  await flushPromises();
  vi.advanceTimersByTime(250);
  await flushPromises();
}

async function press(name: string): Promise<void> {
  control(name).click();
  await settle();
}

async function type(name: string, value: string): Promise<void> {
  const field = control<HTMLInputElement>(name);
  field.value = value;
  field.dispatchEvent(new Event(field instanceof HTMLSelectElement ? 'change' : 'input'));
  await settle();
}

const isOff = (name: string): boolean => control<HTMLButtonElement>(name).disabled;
const patterns = (): string[] => stored.map(({ pattern }) => pattern);

async function open(initialRule: RuleDraft | null = null) {
  const props = { modelValue: true, accountUuid: 'a', accountName: 'Studio', date: '2027-01-05' };
  const dialog = mount(GuessRulesModal, {
    props: { ...props, isToday: false, initialRule },
    attachTo: document.body,
  });
  await settle();
  return dialog;
}

it('lists the rules with what they match and what stands in their way', async () => {
  const dialog = await open();
  expect(text()).toContain('These rules are for Studio only.');
  expect(text()).toContain('“Acme”Window title contains “Acme” → Shop3 on this day');
  expect(text()).toContain('Calendar entry title contains “Stand-up” → Shop“acme web”');
  expect(text()).toContain('“Acme” is above it and matches everything this rule does');
  expect(['Move “Acme” up', 'Move “Acme” down', 'Move “acme web” down'].map(isOff)).toEqual([
    true,
    false,
    true,
  ]);
  await press('Done');
  expect(dialog.emitted('update:modelValue')).toEqual([[false]]);
});

it('stores each change of the list at once, and keeps the focus in it', async () => {
  const { rulesVersion } = useGuessRules();
  const before = rulesVersion.value;
  await open();
  control('Move “acme web” up').focus();
  await press('Move “acme web” up');
  expect(patterns()).toEqual(['Acme', 'acme web', 'Stand-up']);
  expect(document.activeElement).toBe(control('Move “acme web” up'));
  await press('Turn off “Acme”');
  expect(stored[0]?.enabled).toBe(false);
  expect(text()).toContain('3 on this day');

  await press('Delete “Stand-up”');
  await press('Keep');
  expect(patterns()).toHaveLength(3);
  await press('Delete “Stand-up”');
  await press('Delete');
  expect(patterns()).toEqual(['Acme', 'acme web']);
  expect(rulesVersion.value).toBe(before + 3);
});

it('says why a change was refused, and leaves the list as it was', async () => {
  await open();
  bridge.desktop.saveTimeAssistantRules.mockRejectedValue(new Error('Rule 2: Too long.'));
  await press('Delete “Acme”');
  await press('Delete');
  expect(document.querySelector('[role="alert"]')?.textContent).toBe('Rule 2: Too long.');
  expect(control('Turn off “Acme”').closest('li')?.textContent).toContain('Delete?');
});

it('changes nothing before the list is there, nor when it never came', async () => {
  const dialog = await open();
  const newer = [rule('Newer')];
  let answer = (_rules: GuessRule[]): void => {};
  bridge.desktop.getTimeAssistantRules
    .mockImplementationOnce(() => new Promise((resolve) => (answer = resolve)))
    .mockResolvedValueOnce(newer);
  for (const modelValue of [false, true]) await dialog.setProps({ modelValue });
  expect(isOff('Delete “Acme”')).toBe(true);
  for (const modelValue of [false, true]) await dialog.setProps({ modelValue });
  await settle();
  answer([rule('Late')]);
  await settle();
  expect([text().includes('Newer'), text().includes('Late')]).toEqual([true, false]);

  bridge.desktop.getTimeAssistantRules.mockRejectedValueOnce(new Error('Locked'));
  await dialog.setProps({ modelValue: false });
  await dialog.setProps({ modelValue: true, initialRule: rule('Acme', { id: null }) });
  await settle();
  expect(text()).toContain("Your rules couldn't be loaded. Close this and try again.");
  expect(isOff('Save rule')).toBe(true);
});

it('opens on a proposed rule and adds it at the end', async () => {
  await open({ field: 'title', pattern: 'Acme', target: { projectId: '7', projectName: 'Shop' } });
  expect(text()).toContain('New rule');
  expect(text()).toContain('Would match 3 suggestions on this day. 2 of them go to a rule above');
  expect(text()).toContain('Same as “Acme”.');
  await type('Text to look for', '');
  expect(isOff('Save rule')).toBe(true);
  expect(text()).toContain('Type what to look for to see how many suggestions on this day');
  await type('Text to look for', 'Brightwater');
  await press('Save rule');
  expect(stored.at(-1)).toMatchObject({
    id: 'new-3',
    pattern: 'Brightwater',
    target: { projectId: '7', projectName: 'Shop', taskId: null },
  });
  expect(text()).toContain('Window title contains “Brightwater” → Shop');
});

it('takes words as they are typed, and keeps them for those who change their mind', async () => {
  await open();
  await press('Edit “Acme”');
  await type('How to match', 'containsAny');
  await type('Words to look for', 'Figma, acme');
  control('Words to look for').dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
  await settle();
  expect(control<HTMLInputElement>('Words to look for').value).toBe('');
  await type('How to match', 'contains');
  expect(control<HTMLInputElement>('Text to look for').value).toBe('Acme');
  await type('How to match', 'containsAny');
  await press('Remove Acme');
  // Not a word yet, but it counts.
  await type('Words to look for', 'a.b');
  await press('Save rule');
  expect(stored[0]).toMatchObject({ id: 'Acme', matchType: 'containsAny', pattern: 'Figma\na.b' });

  await press('Edit “Figma” or “a.b”');
  await type('How to match', 'regex');
  expect(control<HTMLInputElement>('Text to look for').value).toBe('Figma|a\\.b');
  await type('Text to look for', '(a+)+');
  expect(text()).toContain('can take too long to run');
  expect(text()).toContain('Fix what to look for to see how many');
});

it('takes a word when its field is left, not while the person looks it up in another window', async () => {
  await open();
  await press('Edit “Acme”');
  await type('How to match', 'containsAny');
  await type('Words to look for', 'Bright');
  const words = control<HTMLInputElement>('Words to look for');
  words.focus();
  words.dispatchEvent(new FocusEvent('blur'));
  await settle();
  expect(words.value).toBe('Bright');
  words.blur();
  await settle();
  expect(words.value).toBe('');
});

it('follows a chosen task into its project', async () => {
  await open({ pattern: 'Brightwater', target: { projectId: '7', projectName: 'Shop' } });
  await press('And the task is… (optional)');
  expect(bridge.sent.at(-1)?.args[0]).toMatchObject({ projectId: '7' });
  bridge.emit('task-selected', { id: 4, content: 'Plan', 'project-id': 9, 'project-name': 'App' });
  await settle();
  await press('Save rule');
  expect(stored.at(-1)?.target).toEqual({
    projectId: '9',
    projectName: 'App',
    taskId: '4',
    taskName: 'Plan',
  });
});
