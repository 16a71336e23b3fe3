/* Runs the editor in a process of its own, which tests can kill. */
import { session } from 'electron';

import { MAIN_ACCOUNT, QUICK } from './testing-account';
import { DocumentEditorService } from './document-editor-service';

type Operation = 'openLink' | 'finish' | 'discard' | 'getState' | 'stop' | 'upload';

export interface Call {
  operation: Operation;
  argument: string;
}

const service = new DocumentEditorService(
  {
    logger: { log: () => undefined },
    showWindow: () => undefined,
    onNeedsAccount: () => undefined,
    broadcast: () => undefined,
    prompt: () => Promise.resolve(0),
  },
  QUICK,
);

process.on('message', ({ operation, argument }: Call) => {
  void Promise.resolve(service[operation](argument)).then((result) => process.send?.({ result }));
});

async function start(): Promise<void> {
  const { uuid, account } = MAIN_ACCOUNT;
  const [value] = process.argv.slice(2);
  const cookie = { url: account.installation.url, name: 'lv-auth', value, secure: true };
  await session.fromPartition(`persist:account_${uuid}`).cookies.set(cookie);
  await service.start({ accounts: [MAIN_ACCOUNT], settings: null });
  process.send?.({ result: 'started' });
}

void start();
