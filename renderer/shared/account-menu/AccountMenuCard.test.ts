import type { AccountMenuEntry } from '@common/accounts/records';
import { mount } from '@vue/test-utils';
import { nextTick } from 'vue';
import { expect, it } from 'vitest';
import AccountMenuCard from './AccountMenuCard.vue';

const account = (uuid: string, more: Partial<AccountMenuEntry> = {}): AccountMenuEntry => ({
  uuid,
  name: `Site ${uuid}`,
  url: `https://${uuid}.lumivane.example/`,
  userName: 'Ada Quist',
  email: 'ada@studio.example',
  avatar: null,
  color: null,
  ...more,
});
const accounts = [account('a'), account('b', { userName: '', email: '' }), account('c')];

function openCard(props: InstanceType<typeof AccountMenuCard>['$props'] = {}) {
  const card = mount(AccountMenuCard, {
    props: { accounts, currentAccountUuid: 'a', canOpenInTab: true, ...props },
    attachTo: document.body,
  });
  const press = async (
    key: string,
    more: KeyboardEventInit = {},
    target: Element = document.body,
  ) => {
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...more });
    target.dispatchEvent(event);
    await nextTick();
    return event.defaultPrevented;
  };
  const highlighted = () => card.find('.highlighted');
  return { card, press, highlighted };
}

it('shows each account with what is known of it', () => {
  const { card } = openCard();
  const texts = card.findAll('.accounts [role="menuitem"]').map((row) => row.text());
  expect(texts[0]).toContain('Site aCurrentAda Quist · ada@studio.example');
  expect(texts[1]).toContain('Site bUnknown userhttps://b.lumivane.example/');
  expect(card.findAll('.open-in-tab')).toHaveLength(2);
});

it('walks round its rows, and drops the highlight when the accounts change', async () => {
  const { card, press, highlighted } = openCard();
  await press('ArrowUp');
  expect(highlighted().text()).toBe('Manage accounts…');
  await press('ArrowDown');
  expect(highlighted().text()).toContain('Site a');
  const menu = card.get('[role="menu"]');
  expect(menu.attributes('aria-activedescendant')).toBe(highlighted().attributes('id'));

  await card.setProps({ accounts: [account('d')] });
  expect(highlighted().exists()).toBe(false);
  await press('Enter');
  expect(card.emitted()).toEqual({});
});

it.each([
  ['the current account', 1, { select: [['a']] }],
  ['another account', 2, { 'open-in-tab': [['b']] }],
  ['an action', 4, { action: [['add']] }],
])('takes Control+Enter on %s', async (_row, steps, emitted) => {
  const { card, press } = openCard();
  for (let step = 0; step < steps; step += 1) await press('ArrowDown');
  await press('Enter', { ctrlKey: true });
  expect(card.emitted()).toEqual(emitted);
});

it('selects by Control+Enter where accounts do not open in tabs', async () => {
  const { card, press } = openCard({ canOpenInTab: false });
  await press('ArrowDown');
  await press('ArrowDown');
  await press('Enter', { ctrlKey: true });
  expect(card.emitted()).toEqual({ select: [['b']] });
  expect(card.find('.open-in-tab').exists()).toBe(false);
});

it('opens in a tab without selecting', async () => {
  const { card } = openCard();
  await card.get('.open-in-tab').trigger('click');
  expect(card.emitted('open-in-tab')).toEqual([['b']]);
  expect(card.emitted('select')).toBeUndefined();
});

it('leaves the keys of a text field alone, but for Escape', async () => {
  const { card, press, highlighted } = openCard({ accounts: [] });
  expect(card.text()).toContain('No accounts connected yet.');
  const field = document.body.appendChild(document.createElement('input'));
  expect(await press('ArrowDown', {}, field)).toBe(false);
  expect(highlighted().exists()).toBe(false);
  expect(await press('Escape', {}, field)).toBe(true);
  expect(card.emitted()).toEqual({ close: [[]] });
  field.remove();
});
