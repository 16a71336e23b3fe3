import { tsToLocalDateStr } from '@common/time/local-day';

/** What years of use leave in "timer.db": many timers and the Time Assistant's decisions. */
export function documentLines(count: number): string {
  const lines: string[] = [];
  for (let index = 0; index < count; index += 1) {
    const startTime = 1_760_000_000_000 + index * 60_000;
    const day = `2026-${String((index % 12) + 1).padStart(2, '0')}-${String((index % 28) + 1).padStart(2, '0')}`;
    const document =
      index % 2 === 0
        ? {
            _id: `timer-${index}`,
            type: 'timer',
            uuid: 'b0a1c2d3-0000-4000-8000-000000000001',
            name: `Review the layout of page ${index}`,
            project: 'Website',
            tasklist: 'Design',
            task: `Page ${index}`,
            projectId: index,
            taskId: index * 3,
            company: 'Northwind',
            time: index % 28_800,
            startedAt: `${day}T09:00:00.000Z`,
            description: 'Checked spacing, contrast and the order of the fields.',
            pendingSync: [],
          }
        : {
            _id: `state-${index}`,
            type: 'suggestedLogState',
            id: `block-${index}`,
            accountUuid: 'b0a1c2d3-0000-4000-8000-000000000001',
            date: tsToLocalDateStr(startTime),
            startTime,
            status: index % 3 === 0 ? 'logged' : 'dismissed',
            description: 'Editor, browser and mail',
          };
    lines.push(JSON.stringify(document));
  }
  return `${lines.join('\n')}\n`;
}
