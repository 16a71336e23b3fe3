import type { LiveTimer } from '@common/timers/records';
import type { ContextMenuItem } from '@shared/kit/controls/ContextMenu.vue';
import { IconClock, IconCopy, IconEdit, IconPause, IconPlay, IconTrash } from '@shared/kit/icons';
import { nextTick, shallowReactive } from 'vue';

type RowAction = 'toggle' | 'log' | 'edit' | 'duplicate' | 'delete';

interface RowMenuItem extends ContextMenuItem {
  action: () => void;
}

/** The context menu of a list's rows: one at a time, for the row that was clicked. */
export function useRowMenu(run: Record<RowAction, (timer: LiveTimer) => void>) {
  const menu = shallowReactive({
    isVisible: false,
    position: { x: 0, y: 0 },
    items: [] as RowMenuItem[],
  });

  function itemsFor(timer: LiveTimer): RowMenuItem[] {
    const toggle = timer.active
      ? { label: 'Pause timer', icon: IconPause }
      : { label: 'Start timer', icon: IconPlay };
    return [
      { ...toggle, action: () => run.toggle(timer) },
      { label: 'Log time', icon: IconClock, action: () => run.log(timer) },
      { label: 'Edit timer', icon: IconEdit, action: () => run.edit(timer) },
      { label: 'Duplicate timer', icon: IconCopy, action: () => run.duplicate(timer) },
      {
        label: 'Delete timer',
        icon: IconTrash,
        variant: 'danger',
        action: () => run.delete(timer),
      },
    ];
  }

  return {
    menu,
    closeMenu: (): void => void (menu.isVisible = false),

    async openMenu(
      { clientX: x, clientY: y }: Pick<MouseEvent, 'clientX' | 'clientY'>,
      timer: LiveTimer,
    ): Promise<void> {
      // An open one is placed anew.
      menu.isVisible = false;
      await nextTick();
      Object.assign(menu, { isVisible: true, position: { x, y }, items: itemsFor(timer) });
    },
  };
}
