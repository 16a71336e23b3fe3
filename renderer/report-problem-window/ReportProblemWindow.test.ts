import type { ReportSaveResult } from '@common/support/records';
import { createTestBridge } from '@shared/testing/bridge';
import { flushPromises, mount } from '@vue/test-utils';
import { expect, it } from 'vitest';
import ReportProblemWindow from './ReportProblemWindow.vue';

async function openWindow(results: (ReportSaveResult | Error)[] = []) {
  const { desktop } = createTestBridge({
    reportProblemPreview: async () => ({
      createdAt: '2027-01-01T10:00:00.000Z',
      notIncluded: ['Cookies'],
      files: [
        { path: 'a.txt', label: 'A', description: 'First', items: null, size: 1536, content: 'aa' },
        { path: 'b.txt', label: 'B', description: 'Second', items: null, size: 3, content: 'bb' },
      ],
    }),
    async reportProblemSave() {
      const result = results.shift() ?? { saved: true, fileName: 'report.zip', withNote: false };
      if (result instanceof Error) throw result;
      return result;
    },
  });
  const page = mount(ReportProblemWindow, { attachTo: document.body });
  await flushPromises();
  const press = async (name: string) => {
    await page
      .findAll('button')
      .find((button) => button.text().includes(name))
      ?.trigger('click');
    await flushPromises();
  };
  return { desktop, page, press };
}

it('shows the whole content of each file before anything is saved, one at a time', async () => {
  const { page, press } = await openWindow();
  expect(page.text()).toContain('2 KB');
  await press('a.txt');
  expect(page.findAll('pre').map((content) => content.text())).toEqual(['aa']);
  await press('b.txt');
  expect(page.findAll('pre').map((content) => content.text())).toEqual(['bb']);
  await page.get('textarea').setValue('It hung');
  expect(page.text()).toContain('what-happened.txt');
});

it('saves once, says where, and can be tried again after a failure', async () => {
  const { desktop, page, press } = await openWindow([
    new Error('gone'),
    { saved: false, canceled: true },
  ]);
  await press('Save report…');
  expect(page.text()).toContain("Couldn't save the report. Try again.");
  await press('Save report…');
  expect(page.text()).not.toContain("Couldn't save");
  await press('Save report…');
  expect(page.text()).toContain('Saved report.zip');
  await press('Done');
  expect(desktop.closeReportProblem).toHaveBeenCalledOnce();
  expect(desktop.reportProblemSave).toHaveBeenCalledTimes(3);
});

it('keeps what was written when Escape is pressed', async () => {
  const { desktop, page } = await openWindow();
  const escape = () => window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
  await page.get('textarea').setValue('It hung');
  escape();
  expect(desktop.closeReportProblem).not.toHaveBeenCalled();
  await page.get('textarea').setValue('  ');
  escape();
  expect(desktop.closeReportProblem).toHaveBeenCalled();
});
