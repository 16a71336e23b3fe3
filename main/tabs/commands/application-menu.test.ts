import { BrowserWindow, Menu } from 'electron';
import { expect, it, onTestFinished, vi } from 'vitest';
import { createTestParts } from '../testing';

it('leaves the tabs and the window in front alone when its keys are pressed elsewhere', async () => {
  const reloadTab = vi.fn();
  const parts = createTestParts({
    context: {
      capabilities: { timerWindow: true },
      dataManager: { getAccounts: async () => [] },
      applyDockMenu: () => undefined,
      buildShowTimerMenuItems: () => [],
      buildHelpMenuItems: () => [],
    },
    fakes: { closing: { reloadTab } },
  });
  parts.state.activeTabId = '1';
  await parts.applicationMenu.rebuildMenu();
  const press = (): void => {
    const items = Menu.getApplicationMenu()?.items.flatMap(({ submenu }) => submenu?.items ?? []);
    for (const key of ['CmdOrCtrl+R', 'CmdOrCtrl+M']) {
      items?.find(({ accelerator }) => accelerator === key)?.click();
    }
  };
  const question = new BrowserWindow({ parent: parts.window ?? undefined, modal: true });
  onTestFinished(() => parts.window?.destroy());

  press();
  expect([question.isMinimized(), parts.window?.isMinimized()]).toEqual([false, false]);
  expect(reloadTab).not.toHaveBeenCalled();
  question.destroy();
  press();
  expect(parts.window?.isMinimized()).toBe(true);
  expect(reloadTab).toHaveBeenCalledWith('1');
});
