import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord } from '@shared/testing/records';
import { mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { nextTick } from 'vue';
import BillableSwitch from './BillableSwitch.vue';
import Calendar from './Calendar.vue';
import DatePicker from './DatePicker.vue';
import StartEndToggle from './StartEndToggle.vue';
import TimeInput from './TimeInput.vue';
import TimePicker from './TimePicker.vue';
import TimePickerInput from './TimePickerInput.vue';

beforeEach(() => {
  vi.useFakeTimers({
    toFake: ['Date', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'],
    now: new Date(2026, 0, 31, 15, 30),
  });
});
afterEach(() => {
  vi.useRealTimers();
  document.body.innerHTML = '';
});

const heard = (wrapper: { emitted(event: string): unknown[][] | undefined }) =>
  wrapper.emitted('update:modelValue')?.flat();

it('chooses a day at its midnight, and keeps the time of day in quick actions', async () => {
  const calendar = mount(Calendar, { props: { showQuickActions: true } });
  const press = (text: string) =>
    calendar
      .findAll('button')
      .find((button) => button.text() === text)
      ?.trigger('click');
  await press('+1 day');
  await press('Today');
  await calendar.get('[aria-label="Monday, February 2, 2026"]').trigger('click');
  await press('None');
  expect(heard(calendar)).toEqual([
    new Date(2026, 1, 1, 15, 30),
    new Date(2026, 0, 31, 15, 30),
    new Date(2026, 1, 2),
    null,
  ]);
  expect(calendar.find('[aria-selected="true"]').exists()).toBe(false);
});

it('follows a date from outside without a word, and keeps its selection when that goes', async () => {
  const calendar = mount(Calendar, { props: { modelValue: null } });
  await calendar.setProps({ modelValue: new Date(2027, 4, 1, 9) });
  await calendar.setProps({ modelValue: null });
  expect(calendar.get('[aria-selected="true"]').attributes('aria-label')).toContain('May 1, 2027');
  expect(heard(calendar)).toBeUndefined();
});

it.each([
  ['yesterday', 30, 'text-danger-date'],
  ['today', 31, 'text-info-light'],
  ['tomorrow', 32, 'text-warning-date-orange'],
  ['a later day', 33, ''],
])('colours %s, in the borderless variant alone', (_name, day, colour) => {
  const props = { modelValue: new Date(2026, 0, day), enableColorCoding: true };
  const colourOf = (variant: 'default' | 'borderless') =>
    /text-(danger|info|warning)[a-z-]*/.exec(
      mount(DatePicker, { props: { ...props, variant } }).html(),
    )?.[0] ?? '';
  expect([colourOf('borderless'), colourOf('default')]).toEqual([colour, '']);
});

it('rounds a time that it is given, not one that is chosen', async () => {
  const picker = mount(TimePicker, { props: { modelValue: '10:58 AM', roundToNearest: 15 } });
  const press = (group: string, text: string) =>
    picker
      .findAll(`[aria-label="${group}"] button`)
      .find((button) => button.text() === text)
      ?.trigger('click');
  await press('Minute', '50');
  await press('AM or PM', 'PM');
  await picker.setProps({ modelValue: '11:50 PM' });
  await picker.setProps({ modelValue: '9:05 am' });
  await picker.setProps({ modelValue: '14:30' });
  expect(heard(picker)).toEqual(['11:50 AM', '11:50 PM', '09:00 AM']);
});

it('takes the shown time when it is chosen, not when a field is left', async () => {
  const picker = mount(TimePicker, { props: { modelValue: '' } });
  await picker.get('[aria-label="Hour"]').trigger('focusout');
  expect(heard(picker)).toBeUndefined();
  await picker.get('[aria-label="AM or PM"] [aria-pressed="true"]').trigger('click');
  expect(heard(picker)).toEqual(['12:00 PM']);
  expect(picker.emitted('done')).toBeUndefined();
  await picker.setProps({ modelValue: '12:00 PM' });
  await picker.get('[aria-label="Minute"] [aria-pressed="true"]').trigger('click');
  expect(heard(picker)).toEqual(['12:00 PM']);
  expect(picker.emitted('done')).toHaveLength(1);
});

it.each([
  ['HH:mm', ['09:40 AM', '09:15 AM']],
  ['h:mmA', ['09:40 PM', '09:15 PM']],
])('reads an hour as people with the time format %s mean it', async (timeFormat, times) => {
  setActivePinia(createPinia());
  createTestBridge();
  useAccountStore().setCurrentAccount({ ...accountRecord('a'), extra: { timeFormat } }, true);
  const props = { modelValue: '04:40 PM' };
  const field = mount(TimePickerInput, { props, attachTo: document.body });
  await field.get('button').trigger('click');
  const picker = field.getComponent(TimePicker);
  const hour = picker.get('[aria-label="Hour"]');
  // Nobody has typed the 4 that stands there.
  await hour.trigger('focusout');
  expect(heard(field)).toBeUndefined();
  await hour.setValue('9');
  await hour.trigger('focusout');
  const clipboardData = { getData: () => '09:15' };
  await hour.trigger('paste', { clipboardData });
  expect(heard(field)).toEqual(times);
});

it('says another day’s word after midnight', async () => {
  const field = mount(DatePicker, {
    props: { modelValue: new Date(2026, 0, 31), dateType: 'due' },
  });
  expect(field.text()).toBe('Due Today');
  vi.advanceTimersByTime(9 * 3_600_000);
  await nextTick();
  expect(field.text()).toBe('Due Yesterday');
});

it('begins a new number half a second after the minutes, never within the hours', async () => {
  const duration = mount(TimeInput, {
    props: {
      modelValue: 0,
      'onUpdate:modelValue': (minutes: number) => duration.setProps({ modelValue: minutes }),
    },
  });
  const type = async (...keys: string[]) => {
    for (const key of keys) await duration.get('[role=spinbutton]').trigger('keydown', { key });
  };
  await type('ArrowRight', '4', '5');
  vi.advanceTimersByTime(500);
  await type('3', '1', 'ArrowLeft', '1');
  vi.advanceTimersByTime(500);
  await type('2');
  expect(heard(duration)).toEqual([4, 45, 3, 31, 91, 751]);

  // Minutes that have gone on into the hours are replaced whole.
  await duration.setProps({ modelValue: 0 });
  await type('ArrowRight', '9', '0');
  vi.advanceTimersByTime(500);
  await type('1', '2', '0');
  expect(heard(duration)?.slice(-5)).toEqual([9, 90, 1, 12, 120]);
});

it('says when the logged time starts, and offers the other way to count', async () => {
  const props = { time: '10:00 AM', duration: 90, modelValue: 'finished' as const };
  const toggle = mount(StartEndToggle, { props });
  expect(toggle.text()).toBe(
    'My timer finished at 10:00 AM - The time will be logged starting at 08:30 AM',
  );
  await toggle.get('button').trigger('click');
  expect([heard(toggle), toggle.emitted('change')]).toEqual([['started'], [['started']]]);
  await toggle.setProps({ modelValue: 'started', time: '' });
  expect(toggle.text()).toBe(
    'My timer started at --:-- -- - The time will be logged starting at --:-- --',
  );
});

it('shows in the billable box what the page holds', async () => {
  const billable = mount(BillableSwitch, { props: { modelValue: true, showLabel: true } });
  const box = billable.get('input');
  await box.setValue(false);
  expect([heard(billable), billable.emitted('change')]).toEqual([[false], [[false]]]);
  expect([box.element.checked, billable.text()]).toEqual([true, 'On']);
});
