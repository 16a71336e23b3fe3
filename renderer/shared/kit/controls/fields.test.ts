import { mount } from '@vue/test-utils';
import { expect, it } from 'vitest';
import Checkbox from './Checkbox.vue';
import SearchInput from './SearchInput.vue';
import TextInput from './TextInput.vue';

it('hands a text field its class and the extra attributes, nothing else', () => {
  const field = mount(TextInput, {
    props: { id: 'name', placeholder: 'Name', inputAttrs: { placeholder: 'Other', maxlength: 5 } },
    attrs: { class: 'own', title: 'dropped' },
  });
  expect(field.classes()).not.toContain('own');
  expect(field.html()).not.toContain('dropped');
  const { id, placeholder, maxlength } = field.get('input').attributes();
  expect([id, placeholder, maxlength]).toEqual(['name', 'Other', '5']);
  expect(field.get('input').classes()).toContain('own');
});

it('announces text, also of a number, and no Enter that ends a text composition', async () => {
  const field = mount(TextInput, { props: { type: 'number', label: 'Hours' } });
  const input = field.get('input');
  await input.setValue('12');
  await input.trigger('keydown', { key: 'Enter', isComposing: true });
  expect(field.emitted('enter')).toBeUndefined();
  await input.trigger('keydown', { key: 'Enter' });
  expect(field.emitted('enter')).toHaveLength(1);
  expect(field.emitted('update:modelValue')).toEqual([['12']]);
  expect(field.get('label').attributes('for')).toBe(input.attributes('id'));
});

it('clears a search, which only a filled field offers', async () => {
  const field = mount(SearchInput, { props: { modelValue: 0 }, attachTo: document.body });
  expect(field.find('button').exists()).toBe(false);
  await field.setProps({ modelValue: 'a' });
  await field.get('button').trigger('click');
  expect(Object.keys(field.emitted()).slice(0, 2)).toEqual(['update:modelValue', 'clear']);
  expect(field.emitted('update:modelValue')).toEqual([['']]);
  expect(document.activeElement).toBe(field.get('input').element);
  field.unmount();
});

it('shows the page’s value in a checkbox, whatever was clicked', async () => {
  const field = mount(Checkbox, { props: { modelValue: false } });
  const box = field.get('input');
  await box.setValue(true);
  expect(field.emitted('update:modelValue')).toEqual([[true]]);
  expect(box.element.checked).toBe(false);
});
