import type { AccountRecord } from '@common/accounts/records';
import { siteHostsOf } from '@common/accounts/site-hosts';
import {
  describeDocumentEditorLink,
  parseDocumentEditorLink,
  type DocumentEditorLink,
} from '@common/document-editor/links';
import type { Outcome } from '@common/shell/records';
import { randomUUID } from 'node:crypto';

import { getFile } from '../../files/files-api';
import { LINKS_FROM_OUTSIDE } from '../../links/asked-by';
import type { EditorDependencies } from '../dependencies';
import { failed, failureCode, failureSentence } from '../failures';
import type { LinkContext } from '../link-context';
import type { EditorParts } from '../parts';
import { accountIds } from '../state/account-ids';
import type { FileOpening } from './file-opening';
import type { FileQuestion } from './file-question';
import type { LinkProblem } from './link-problem';
import { findLockedFiles } from './lock-search';
import { isRecentlyLocked, narrow, type LockCandidate } from './locked-files';
import type { OpenFileRequest } from './requests';
import type { TokenRequests } from './token-requests';
import { COULD_NOT_OPEN, OUT_OF_SIGHT, unreadableSentence } from './unreadable-file';

type LinkOf<Kind> = Extract<DocumentEditorLink, { kind: Kind }>;

/** Turns links into files. Anybody can write a link, so what it can't prove is asked. */
export class LinkOpening {
  constructor(
    private readonly parts: EditorParts,
    private readonly options: {
      onNeedsAccount: EditorDependencies['onNeedsAccount'];
      files: FileOpening;
      question: FileQuestion;
      problem: LinkProblem;
      tokenRequests: TokenRequests;
    },
  ) {}

  async openLink(text: string, given: Partial<LinkContext> = {}): Promise<Outcome> {
    const { state, tools } = this.parts;
    const { onNeedsAccount, files, problem, tokenRequests } = this.options;
    const context: LinkContext = { ...given, origin: given.origin ?? 'external' };
    const link = parseDocumentEditorLink(text);
    problem.clear();
    tools.log('INFO', 'Edit File link received', {
      origin: context.origin,
      link: describeDocumentEditorLink(text),
    });
    if (link.kind === 'invalid') {
      const advice = 'Click Edit File on the file in Lumivane again.';
      problem.show("This Edit File link can't be opened", advice);
      return failed('invalid link');
    }
    if (state.accounts.length === 0) {
      onNeedsAccount(link.kind === 'edit' ? link.host : null);
      return failed('no accounts');
    }

    const arrivedAt = Date.now();
    const opening = { id: randomUUID(), startedAt: arrivedAt };
    const showSearch = (isUnderWay: boolean): void => {
      const others = state.openings.filter((one) => one !== opening);
      state.openings = isUnderWay ? [...others, opening] : others;
      state.change();
    };
    showSearch(true);
    try {
      const request =
        link.kind === 'edit'
          ? await this.resolveEditLink(link, context)
          : await this.resolveLegacyLink(link, context, showSearch);
      if (!request) return failed('not resolved');
      const intentProven =
        request.intentProven && !tokenRequests.isOfStranger(request.account, request.fileId);
      // Links that prove no click come from anybody.
      const stranger = intentProven ? undefined : LINKS_FROM_OUTSIDE;
      const askedBy = context.webContentsId ?? stranger;
      return await files.openFile({ ...request, intentProven, arrivedAt, askedBy, showSearch });
    } catch (error) {
      const message = failureSentence(error);
      tools.log('ERROR', 'Opening an Edit File link failed', { error: failureCode(error) });
      problem.show(COULD_NOT_OPEN, message);
      return failed(message);
    } finally {
      showSearch(false);
    }
  }

  private async resolveEditLink(
    { host, fileId, version, userId }: LinkOf<'edit'>,
    context: LinkContext,
  ): Promise<OpenFileRequest | null> {
    const accounts = this.parts.state.accounts.filter(
      (account) =>
        siteHostsOf(account).includes(host) &&
        (userId === null || accountIds(account).userId === userId),
    );
    if (accounts.length === 0) {
      this.options.onNeedsAccount(host);
      return null;
    }
    const isOfTab = ({ uuid }: AccountRecord): boolean =>
      context.origin === 'tab' && uuid === context.accountUuid;
    /** Without a network nobody knows whether there is such a file. */
    let obstacle: string | null = null;
    for (const account of firstThose(accounts, isOfTab)) {
      const found = await getFile(account, fileId);
      if (!found.ok) {
        const sentence = unreadableSentence(found.status, account);
        if (sentence !== OUT_OF_SIGHT) obstacle ??= sentence;
        continue;
      }
      const { file, serverNow } = found;
      const clicked = isOfTab(account) && this.options.tokenRequests.fresh(context.webContentsId);
      const isClicked =
        clicked && clicked.accountUuid === account.uuid && clicked.fileId === fileId;
      const isOwnLock = file.isLocked && file.lockedBy === accountIds(account).userId;
      return {
        account,
        // Links may write an id with zeros before it, which would be another file here.
        fileId: file.fileId,
        version,
        intentProven: isClicked || (isOwnLock && isRecentlyLocked({ account, file }, serverNow)),
        lockIfUnlocked: true,
      };
    }
    const title = obstacle ? COULD_NOT_OPEN : "You can't open this file";
    this.options.problem.show(title, obstacle ?? OUT_OF_SIGHT);
    return null;
  }

  /** Links of the older form name no file. The click that made them left it locked by the person. */
  private async resolveLegacyLink(
    { version, region }: LinkOf<'legacy'>,
    { origin, webContentsId }: LinkContext,
    showSearch: (isUnderWay: boolean) => void,
  ): Promise<OpenFileRequest | null> {
    const { tokenRequests, problem } = this.options;
    const { state, tools } = this.parts;
    const arrivedAt = Date.now();
    const clicked = origin === 'tab' ? tokenRequests.fresh(webContentsId) : null;
    const clickedIn = state.accounts.find(({ uuid }) => uuid === clicked?.accountUuid);
    if (clicked && clickedIn && webContentsId !== undefined) {
      tokenRequests.use(webContentsId);
      return {
        account: clickedIn,
        fileId: clicked.fileId,
        version: version || clicked.version,
        intentProven: true,
      };
    }

    const isOfRegion = ({ account }: AccountRecord): boolean =>
      (account.installation.region || 'US').toUpperCase() === region;
    const accounts = firstThose(state.accounts, isOfRegion);
    const found = await findLockedFiles(accounts, { version, arrivedAt }, tools.log);
    if (found.candidates.length === 0) {
      const { inconclusive, obstacle } = found;
      tools.log('INFO', 'No locked file matched a browser link', { inconclusive });
      if (obstacle) {
        problem.show(COULD_NOT_OPEN, obstacle);
        return null;
      }
      problem.show(
        "Couldn't tell which file to open",
        inconclusive
          ? 'This site has a lot of locked files. Open the file in a Lumivane tab in this app and click Edit File there.'
          : 'Click Edit File on the file in Lumivane again. If a colleague has it locked, open it in a Lumivane tab in this app and click Edit File there.',
      );
      return null;
    }
    const { kind, candidates, intentProven } = found;
    const isOpen = ({ account, file }: LockCandidate): boolean =>
      state.findEntry(account, file.fileId) !== null;
    const left = narrow(candidates, { kind, version, isOpen });
    if (left.length > 1) showSearch(false);
    const chosen = left.length > 1 ? await this.options.question.ask(left, kind) : left[0];
    if (!chosen) return null;
    showSearch(true);
    const { account, file } = chosen;
    return { account, fileId: file.fileId, version: version || null, intentProven };
  }
}

function firstThose<Item>(items: readonly Item[], test: (item: Item) => boolean): Item[] {
  return [...items.filter(test), ...items.filter((item) => !test(item))];
}
