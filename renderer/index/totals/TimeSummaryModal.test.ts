import { buildTotals } from '@common/timers/totals';
import { createTestBridge } from '@shared/testing/bridge';
import { DOMWrapper, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { beforeEach, expect, it } from 'vitest';
import { summarizeBreakdown } from './breakdown';
import type { TimeSummaryState } from './records';
import TimeSummaryModal from './TimeSummaryModal.vue';

const body = new DOMWrapper(document.body);
const part = (name: string) => body.find(`[data-summary="${name}"]`);

/** A Wednesday. */
const NOW = new Date(2026, 11, 23, 15);

/** Time logs by day, each of another task of the project of that day. */
function summaryOf(logged: Record<number, number[]>, more: Partial<TimeSummaryState> = {}) {
  const timelogs = Object.entries(logged).flatMap(([day, amounts]) =>
    amounts.map((minutes, index) => ({
      timeLogged: new Date(2026, 11, Number(day), 9).toISOString(),
      minutes,
      projectId: day,
      taskId: `${day}${index}`,
      isBillable: index === 0,
    })),
  );
  const breakdown = summarizeBreakdown(timelogs, {}, NOW);
  const totals = buildTotals({
    todayMinutes: breakdown.today.totalMinutes,
    weekMinutes: breakdown.week.totalMinutes,
    dailyTargetMinutes: 450,
    workingDays: [1, 2, 3, 4, 5],
    now: NOW,
  });
  const summary: TimeSummaryState = {
    accountUuid: 'a',
    hasUser: true,
    loading: false,
    failed: false,
    totals,
    breakdown,
    truncated: false,
    fetchedAt: NOW.getTime(),
    ...more,
  };
  return summary;
}

const open = (summary: TimeSummaryState) =>
  mount(TimeSummaryModal, { props: { modelValue: true, summary } });
const showWeek = () => body.findAll('[role="tab"]').at(1)?.trigger('click');
const openProjects = () =>
  body.findAll('[data-summary="project"]').map((row) => row.attributes('aria-expanded') === 'true');

beforeEach(() => {
  createTestBridge();
  setActivePinia(createPinia());
});

it('sets the logged time against the target', async () => {
  open(summaryOf({ 21: [600], 22: [1], 23: [400, 80] }));
  expect([part('logged').text(), part('to-go').text()]).toEqual([
    '8h',
    'Target reached · 30m over',
  ]);
  expect(part('billable').text()).toContain('Billable 6h 40m Non-billable 1h 20m');
  await showWeek();
  expect(part('to-go').text()).toBe('19h 29m to go');
  const heights = part('days')
    .findAll('[style*="height"]')
    .map((bar) => bar.attributes('style'));
  expect(heights).toEqual(['height: 64px;', 'height: 2px;', 'height: 51px;']);
  expect(part('days').find('[title="Daily target 7h 30m"]').attributes('style')).toContain('48px');
});

it('opens few tasks by itself, of many only those of the first project', async () => {
  const dialog = open(summaryOf({ 22: [50, 50, 50, 50], 23: [9, 9, 9, 9] }));
  await showWeek();
  expect(openProjects()).toEqual([true, true]);
  await dialog.setProps({ summary: summaryOf({ 22: [50, 50, 50, 50], 23: [9, 9, 9, 9, 9] }) });
  expect(openProjects()).toEqual([true, false]);
  await part('project').trigger('click');
  expect(openProjects()).toEqual([false, false]);
  await body.findAll('[role="tab"]').at(0)?.trigger('click');
  await showWeek();
  expect(openProjects()).toEqual([true, false]);
});

it.each([
  [{ hasUser: false }, 'Add a Lumivane account to see your time here.'],
  [{ breakdown: null, failed: true }, "Couldn't load your time from Lumivane."],
  [{ breakdown: null, loading: true }, 'Loading your time…'],
  [{ failed: true }, /Couldn't refresh just now; this is the time from \d/],
  [{ truncated: true }, 'This week has more entries than one request returns'],
])('says what is known with %j', (more, text) => {
  open(summaryOf({}, more));
  expect(body.text()).toMatch(text);
});
