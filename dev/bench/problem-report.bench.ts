import { buildReport, type ReportSources } from '@main/support/report/build-report';
import { createZip } from '@main/support/report/zip';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { median, type Figure } from './figures';
import { timed } from './timed';

/** As busy days write them: more than a report takes. */
const log = Array.from(
  { length: 6000 },
  (_, index) =>
    `2027-01-01T10:00:00.000Z [INFO] [Timer] Updating timer: Plan ${index} | Data: ${JSON.stringify(
      {
        name: `Plan ${index}`,
        url: `https://acme.example/app/tasks/${index}?code=${index}`,
      },
    )}\n`,
).join('');

/** A page's whole state, without a blank. */
const endless = `2027-01-01T10:00:01.000Z [ERROR] [Page] ${'x.y/'.repeat(262_144)}\n`;

async function measure(name: string, texts: readonly string[]): Promise<Figure[]> {
  const logDir = await mkdtemp(path.join(tmpdir(), 'report-logs-'));
  try {
    for (const [day, text] of texts.entries()) {
      await writeFile(path.join(logDir, `day-${day}.log`), text);
    }
    // What the platform tells of itself takes its own time, the graphics' answer above all.
    const sources = {
      app: {},
      screen: {},
      powerMonitor: {},
      getAccounts: async () => [],
      loadTimers: async () => [],
      tabCounts: () => ({}),
      crashEvents: () => [],
      flushLogs() {},
      homeDir: '/home/nora',
      computerNames: ['noras-laptop', 'nora'],
      logDir,
    } as unknown as ReportSources;
    const runs: Awaited<ReturnType<typeof timed>>[] = [];
    for (let run = 0; run < 5; run += 1) {
      runs.push(
        await timed(async () => {
          const { files } = await buildReport(sources);
          return createZip(files.map(({ path: file, content }) => ({ name: file, data: content })));
        }),
      );
    }
    const total = median(runs.map((run) => run.total));
    const longest = median(runs.map((run) => run.longest));
    return [
      { name: `built from ${name}`, value: total, unit: 'ms', limit: 500 },
      { name: '  keeps the main process for', value: longest, unit: 'ms', limit: 50 },
    ];
  } finally {
    await rm(logDir, { recursive: true });
  }
}

export default async function measureProblemReport(): Promise<Figure[]> {
  return [
    ...(await measure('three full logs', [log, log, log])),
    ...(await measure('a full log with an endless word', [endless + log.slice(0, 400_000)])),
  ];
}
