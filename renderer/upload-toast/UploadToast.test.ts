import type { UploadToastRow } from '@common/document-editor/records';
import { createTestBridge } from '@shared/testing/bridge';
import { mount } from '@vue/test-utils';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { nextTick } from 'vue';
import { followUploads } from './followed-uploads';
import UploadToast from './UploadToast.vue';

const now = Date.UTC(2026, 4, 12);

beforeEach(() => void vi.useFakeTimers({ now }));
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** The first message comes before the page is ready. */
async function openToast(row: Partial<UploadToastRow> = {}, more = 0) {
  const bridge = createTestBridge();
  followUploads();
  const show = async (next: Partial<UploadToastRow>) => {
    const usual = { id: 'plan', kind: 'upload', name: 'Plan.docx', phase: 'uploading' } as const;
    const rest = { progress: null, version: null, dueAt: null, waitFrom: null };
    const rows = [{ ...usual, ...rest, ...next }];
    bridge.emit('document-editor:upload-toast', { rows, more });
    await nextTick();
  };
  await show(row);
  const page = mount(UploadToast);
  const bar = () => page.get('[role="progressbar"]').attributes('aria-valuenow');
  return { ...bridge, page, show, status: () => page.get('.status').text(), bar };
}

it.each<[Partial<UploadToastRow>, status: string, percent: string | undefined]>([
  [{ kind: 'find', phase: 'working' }, 'Edit File', undefined],
  [{ kind: 'download', phase: 'downloading' }, 'Downloading…', undefined],
  [{ kind: 'download', phase: 'done', progress: 1 }, 'Opened', '100'],
  [{ progress: 0.427 }, 'Uploading 43%', '43'],
  [{ phase: 'done', version: 4 }, 'Version 4 uploaded', '100'],
  [{ phase: 'done' }, 'Uploaded', '100'],
  [{ phase: 'waiting', dueAt: now + 45_000 }, 'Uploads in 45s', '0'],
])('shows %o as "%s", at %s', async (row, status, percent) => {
  const toast = await openToast(row);
  expect([toast.status(), toast.bar()]).toEqual([status, percent]);
});

it('counts down once a second, and rests when the time has come', async () => {
  const { status, bar, show } = await openToast({
    phase: 'waiting',
    dueAt: now + 60_400,
    waitFrom: now - 59_600,
  });
  expect([status(), bar()]).toEqual(['Uploads in 1:01', '50']);
  await vi.advanceTimersByTimeAsync(400);
  expect(status()).toBe('Uploads in 1:00');
  await vi.advanceTimersByTimeAsync(1000);
  expect(status()).toBe('Uploads in 59s');
  await vi.advanceTimersByTimeAsync(59_000);
  expect([status(), bar()]).toEqual(['Uploading…', '100']);
  expect(vi.getTimerCount()).toBe(0);

  await show({ phase: 'waiting', dueAt: Date.now() + 5000 });
  expect(vi.getTimerCount()).toBe(1);
  await show({ progress: 0 });
  expect(vi.getTimerCount()).toBe(0);
});

it('tells a click on a row from one on its close button and on the rest', async () => {
  const { page, desktop } = await openToast({}, 120);
  expect(page.text()).toContain('More uploads 99+');
  await page.get('[aria-label="Dismiss notification"]').trigger('click');
  expect(desktop.documentEditor.uploadToastClick).not.toHaveBeenCalled();
  await page.get('.row').trigger('click');
  await page.get('.more').trigger('click');
  expect(vi.mocked(desktop.documentEditor.uploadToastClick).mock.calls).toEqual([['plan'], [null]]);
  expect(vi.mocked(desktop.documentEditor.uploadToastClose).mock.calls).toEqual([['plan']]);
});
