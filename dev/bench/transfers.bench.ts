import type { AccountRecord } from '@common/accounts/records';
import { defaultSettings, SETTINGS_VARIABLE } from '@dev/desktop/settings';
import { MAIN_EMAIL } from '@dev/site/seed/people';
import { ACME, startTestSite } from '@dev/site/testing';
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm, truncate, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { buildRun } from './build-run';
import { median, type Figure } from './figures';
import type { TransferResult, TransferTask } from './transfers-run';

/** The largest file that the service takes. */
const SIZE = 262_144_000;
/** The disk and the network of the machine itself make single ones differ by half. */
const ROUNDS = 9;

/** What large files of the document editor cost, each way. */
export default async function measureTransfers(): Promise<Figure[]> {
  const runFile = await buildRun('transfers-run');
  const home = await mkdtemp(path.join(tmpdir(), 'bench-transfers-'));
  const test = await startTestSite();
  try {
    const { session } = await test.control.signIn(ACME, MAIN_EMAIL);
    const files = await test.control.records(ACME, 'files');
    const recording = files.find(({ versions }) => versions.at(-1)?.size === SIZE);
    const file = path.join(home, 'Recording.mov');
    const settings = { ...defaultSettings, home, site: test.site.endpoint };

    const run = async (kind: TransferTask['kind'], isPlain: boolean): Promise<TransferResult> => {
      await writeFile(file, '');
      await truncate(file, SIZE);
      const child = fork(runFile, {
        env: { ...process.env, [SETTINGS_VARIABLE]: JSON.stringify(settings) },
      });
      const task = { kind, isPlain, account, token: session.token, path: file, size: SIZE };
      child.send({ ...task, fileId: String(recording?.id) } satisfies TransferTask);
      const [result] = (await once(child, 'message')) as [TransferResult];
      return result;
    };

    const figures: Figure[] = [];
    for (const kind of ['upload', 'download'] as const) {
      const own: TransferResult[] = [];
      const plain: TransferResult[] = [];
      for (let round = 0; round < ROUNDS; round += 1) {
        plain.push(await run(kind, true));
        own.push(await run(kind, false));
      }
      const times = [own, plain].map((results) => median(results.map(({ ms }) => ms)));
      const [ms = NaN, plainMs = NaN] = times;
      const grown = median(own.map(({ grownMb }) => grownMb));
      figures.push(
        { name: `${kind} of 250 MB`, value: ms, unit: 'ms' },
        { name: 'over the same request alone', value: ms / plainMs, unit: 'times', limit: 1.25 },
        { name: 'memory it takes', value: grown, unit: 'MB', limit: 50 },
      );
    }
    return figures;
  } finally {
    await test.stop();
    await rm(home, { recursive: true });
  }
}

const installation = {
  id: 1,
  name: 'Acme',
  url: `https://${ACME}/`,
  apiEndPoint: `https://${ACME}/`,
  region: 'EU' as const,
  code: '',
};
const user = { id: 101, firstName: '', lastName: '', email: MAIN_EMAIL, avatar: '' };
const account: AccountRecord = {
  _id: 'bench',
  uuid: 'bench',
  account: { installation, user, EU: true },
};
