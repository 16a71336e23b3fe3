import { mount } from '@vue/test-utils';
import { expect, it } from 'vitest';
import Avatar from './Avatar.vue';
import { colourOf, initialsOf } from './avatar-look';

it.each([
  // The sum of its hash leaves 32 bits; cut to them it would have another colour.
  ['Ann Lee', 'AL', 'A', '#2563eb'],
  ['Ann Marie Lee', 'AL', 'A', undefined],
  ['abc', 'AB', 'A', '#047857'],
  [' abc', 'AB', 'A', '#047857'],
  ['A', 'A', 'A', '#b45309'],
  ['   ', '', '', '#dc2626'],
  ['', '?', '?', '#64748b'],
])('draws "%s" as %s', (name, initials, single, colour) => {
  expect([initialsOf(name), initialsOf(name, true)]).toEqual([initials, single]);
  if (colour) expect(colourOf(name)).toBe(colour);
});

it('draws the initials in place of a picture that cannot be loaded', async () => {
  const avatar = mount(Avatar, { props: { name: 'Ann Lee', avatarUrl: 'https://site/ann.png' } });
  await avatar.get('img').trigger('error');
  expect(avatar.text()).toBe('AL');
  await avatar.setProps({ avatarUrl: 'https://site/new.png' });
  expect(avatar.find('img').exists()).toBe(true);
});
