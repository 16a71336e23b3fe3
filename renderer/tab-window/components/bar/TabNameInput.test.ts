import { mount } from '@vue/test-utils';
import { expect, it, vi } from 'vitest';
import TabNameInput from './TabNameInput.vue';

const open = () =>
  mount(TabNameInput, { props: { initialValue: 'Sprint board' }, attachTo: document.body });

it('begins with the whole name selected', () => {
  const field = open().get('input').element;
  expect(document.activeElement).toBe(field);
  expect([field.selectionStart, field.selectionEnd]).toEqual([0, 'Sprint board'.length]);
});

it.each<[string, string, string, [string | null, string]]>([
  ['Enter with a new name', 'Mine', 'Enter', ['Mine', 'keyboard']],
  ['Enter with the same name', ' Sprint  board ', 'Enter', [null, 'keyboard']],
  ['Enter with nothing', '', 'Enter', ['', 'keyboard']],
  ['Escape', 'Mine', 'Escape', [null, 'keyboard']],
  ['leaving the field', 'Mine', '', ['Mine', 'blur']],
])('ends once, on %s', async (_name, typed, key, ending) => {
  const page = open();
  const field = page.get('input');
  await field.setValue(typed);
  if (key) await field.trigger('keydown', { key });
  await field.trigger('blur');
  expect(page.emitted('done')).toEqual([ending]);
});

it('takes no name from somebody who typed none, though the page is called otherwise by then', async () => {
  const page = open();
  await page.setProps({ initialValue: 'Sprint board (1)' });
  await page.get('input').trigger('blur');
  expect(page.emitted('done')).toEqual([[null, 'blur']]);
});

it('leaves the keys of a composition to it, and tells the tab around it of none', async () => {
  const page = open();
  const heard = vi.fn();
  document.body.addEventListener('keydown', heard);
  await page.get('input').trigger('keydown', { key: 'Enter', isComposing: true });
  expect(page.emitted('done')).toBeUndefined();
  expect(heard).not.toHaveBeenCalled();
  document.body.removeEventListener('keydown', heard);
});
