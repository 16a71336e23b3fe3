import { buildPaletteCommands } from '@common/palette/commands';
import { filterPaletteCommands } from '@common/palette/filter-commands';
import { paletteLogFromTextRow } from '@common/palette/log-from-text';
import type { PaletteItem } from '@common/tabs/records';
import { openOverlays } from '@dev/gallery/open-overlays';
import { median, type Figure } from './figures';
import { workOf } from './page-work';

const ENTRIES = 2000;
const ROUNDS = 20;

/** From all entries to a few, with letters that most of them have. */
const TYPED = ['r', 're', 'rev', 'review', 'review 1', 'rvwpg', '1h 30m review'];

export default async function measurePalette(): Promise<Figure[]> {
  const items = manyItems();
  const rankings: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    for (const typed of TYPED) {
      const start = performance.now();
      const ranked = filterPaletteCommands(items, typed);
      paletteLogFromTextRow(items, typed, ranked);
      rankings.push(performance.now() - start);
    }
  }

  const keys: number[] = [];
  const overlays = await openOverlays();
  try {
    const { page, emit } = await overlays.open('command-palette');
    await emit('command-palette-open', { items, theme: 'light', isMac: false });
    for (let round = 0; round < ROUNDS; round += 1) {
      for (const key of ['r', 'e', 'v', 'Backspace', 'Backspace', 'Backspace']) {
        keys.push(await workOf(page, 'input', () => page.keyboard.press(key)));
      }
    }
  } finally {
    await overlays.close();
  }

  return [
    { name: 'rank 2,000 entries', value: median(rankings), unit: 'ms', limit: 8 },
    { name: 'rank them, the slowest', value: Math.max(...rankings), unit: 'ms' },
    // With the development build of Vue, which takes half as long again.
    { name: 'a key press in the page, laid out', value: median(keys), unit: 'ms', limit: 16 },
    { name: 'the slowest key press in the page', value: Math.max(...keys), unit: 'ms' },
  ];
}

function manyItems(): PaletteItem[] {
  const tabs = Array.from({ length: ENTRIES }, (_, index) => ({
    id: `${index}`,
    title: `Review the layout of page ${index} - Website relaunch - Northwind`,
    customTitle: index % 5 === 0 ? `Page ${index}` : null,
    accountUuid: 'a',
    type: null,
    pinned: false,
    isHomeTab: index === 0,
  }));
  const account = { uuid: 'a', name: 'Northwind', url: '', userName: '', email: '' };
  return buildPaletteCommands({
    capabilities: { tabs: true, timerWindow: true, timeAssistant: true },
    isMac: false,
    timerVisible: false,
    selectedTimer: null,
    startTarget: { ok: false, reason: 'no-tab' },
    hasActiveTab: true,
    zoomLevel: 0,
    tabs,
    activeTabId: '0',
    canReopenClosedTab: true,
    currentAccountUuid: 'a',
    accounts: [{ ...account, avatar: null, color: null }],
    updatesManaged: false,
    shortcuts: {},
    timeAssistantPause: { running: true, paused: false, untilText: '' },
  }).slice(0, ENTRIES);
}
