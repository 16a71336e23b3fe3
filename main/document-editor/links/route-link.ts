import { describeDocumentEditorLink } from '@common/document-editor/links';
import { messageOf } from '@common/errors/message-of';
import type { AppPromptOptions } from '@common/prompt/records';
import { log } from '@main/shared/logger';
import type { ShowAppPromptOptions } from '@main/shared/prompt';
import type { DocumentEditorService } from '../service/document-editor-service';
import type { LinkContext } from '../service/link-context';
import { LINKS_FROM_OUTSIDE } from './asked-by';

interface LinkRouteOptions {
  /** Null while the document editor is off. */
  editor: () => Pick<DocumentEditorService, 'openLink'> | null;
  /**
   * Whether the editor is on from the next start on. Answers what held until now, and rejects when there is no
   * settings document to save into.
   */
  turnOn: (isOn: boolean) => Promise<boolean>;
  ask: (question: ShowAppPromptOptions) => Promise<number>;
  /** Starts the app again with this link, which it then opens; false when the person keeps it open. */
  restartWith: (link: string) => Promise<boolean>;
}

const TURN_ON: AppPromptOptions = {
  icon: 'document',
  title: 'Turn on the Document Editor?',
  body: 'Edit File on Lumivane opens files in your own apps and uploads what you save. It is turned off in Settings → General. Lumivane Desktop restarts to turn it on.',
  buttons: [
    { label: 'Turn on and restart', kind: 'primary' },
    { label: 'Not now', kind: 'secondary' },
  ],
  defaultId: 0,
  cancelId: 1,
};

const NOT_TURNED_ON: AppPromptOptions = {
  icon: 'warning',
  title: "The Document Editor couldn't be turned on",
  body: 'Turn it on in Settings → General, then click Edit File again.',
  buttons: [{ label: 'OK', kind: 'primary' }],
};

/** Hands Edit File links to the document editor, or offers to turn it on. */
export function createLinkRoute({ editor, turnOn, ask, restartWith }: LinkRouteOptions) {
  async function offerToTurnOn(link: string): Promise<void> {
    log('INFO', 'DocumentEditor', 'Edit File link received with the Document Editor off', {
      link: describeDocumentEditorLink(link),
    });
    const question = { ...TURN_ON, askedBy: LINKS_FROM_OUTSIDE, unasked: true, mayTakeFront: true };
    if ((await ask(question)) !== 0) return;
    let wasOn: boolean;
    try {
      wasOn = await turnOn(true);
    } catch (error) {
      const data = { error: messageOf(error) };
      log('ERROR', 'DocumentEditor', 'Could not turn the Document Editor on', data);
      await ask(NOT_TURNED_ON);
      return;
    }
    // Nobody opens the link any more for which it was turned on.
    if (!(await restartWith(link))) await turnOn(wasOn).catch(() => undefined);
  }

  return async function routeDocumentEditorLink(link: string, context: LinkContext): Promise<void> {
    const service = editor();
    // It tells of its own failures.
    if (service) await service.openLink(link, context).catch(() => undefined);
    else await offerToTurnOn(link);
  };
}
