import { buildEditLink } from '@common/document-editor/links';
import type { DocumentEditorState } from '@common/document-editor/records';
import type { AppPromptOptions } from '@common/prompt/records';
import type { SettingsRecord } from '@common/settings/records';
import { provideXdgOpen } from '@dev/desktop/server/xdg-open';
import { ACME } from '@dev/site/testing';
import { connectToSite, type ConnectedSite } from '@main/accounts/testing';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, rmSync } from 'node:fs';
import path from 'node:path';
import { vi } from 'vitest';

import { DocumentEditorService } from './document-editor-service';
import { MAIN_ACCOUNT, QUICK } from './testing-account';
import type { EditorTiming } from './timing';

/** Looks often: a save passes in a moment. */
export const until = (check: () => unknown): Promise<unknown> =>
  vi.waitFor(check, { timeout: 30_000, interval: 20 });

export const sha256 = (text: string): string => createHash('sha256').update(text).digest('hex');

/** The editor on the local site, with a person who answers its questions. */
export class EditorScene {
  /** What the editor asked, and the button that the person pressed. */
  readonly questions: AppPromptOptions[] = [];
  answer: number | Promise<number> = 0;
  readonly logged: { message: string; data: unknown }[] = [];
  readonly needsAccount: (string | null)[] = [];
  states: DocumentEditorState[] = [];
  service: DocumentEditorService;

  private constructor(
    readonly site: ConnectedSite,
    private readonly endPrograms: () => void,
  ) {
    this.service = this.createService(QUICK);
  }

  static async begin(): Promise<EditorScene> {
    const site = await connectToSite();
    return new EditorScene(site, provideXdgOpen(site.home));
  }

  /** A clean start for one test. */
  async reset(settings: Partial<SettingsRecord> = {}, timing = QUICK): Promise<void> {
    await this.service.stop();
    await this.site.control.reset();
    await this.site.signIn();
    for (const left of ['document-editor.json', 'Document Editor']) {
      rmSync(path.join(this.userData, left), { recursive: true, force: true });
    }
    this.answer = 0;
    for (const list of [this.questions, this.logged, this.needsAccount]) list.length = 0;
    await this.startAnew(settings, timing);
  }

  /** The app starts, with what an earlier run left on the disk. */
  async startAnew(settings: Partial<SettingsRecord> = {}, timing = QUICK): Promise<void> {
    this.states = [];
    this.service = this.createService(timing);
    await this.service.start({ accounts: [MAIN_ACCOUNT], settings });
  }

  async end(): Promise<void> {
    await this.service.stop();
    this.endPrograms();
    await this.site.stop();
  }

  get userData(): string {
    return path.dirname(this.service.defaultFolder());
  }

  /** Opens a file as a click on "Edit File" in the browser does. Answers its entry. */
  async edit(name: string) {
    const result = await this.clickEditFile(name);
    if (!result.success) throw new Error(`${name} did not open: ${result.error}`);
    return this.entry;
  }

  /** The click leaves the file locked, whatever becomes of it here. */
  async clickEditFile(name: string) {
    const { id } = await this.fileNamed(name);
    const session = await this.site.signedIn();
    await session.put(`/projects/api/v3/files/${id}/lock.json`);
    return this.service.openLink(this.linkTo(id));
  }

  linkTo(fileId: number | string, version?: number): string {
    return buildEditLink({ host: ACME, fileId, version });
  }

  /** The only one being edited. */
  get entry() {
    const [entry] = this.service.entries.values();
    if (!entry) throw new Error('Nothing is being edited');
    return entry;
  }

  async fileNamed(name: string) {
    const files = await this.site.control.records(ACME, 'files');
    const file = files.find((one) => one.name === name);
    if (!file) throw new Error(`No ${name}`);
    return file;
  }

  /** Numbers and bytes of all versions on the service, as digests. */
  async versions(name: string): Promise<(string | undefined)[]> {
    return (await this.fileNamed(name)).versions.map(({ content }) => content);
  }

  /** What the system was asked to open. */
  opened(): string[] {
    const list = path.join(this.site.home, '.programs/opened');
    return existsSync(list) ? readFileSync(list, 'utf8').split('\n').filter(Boolean) : [];
  }

  private createService(timing: EditorTiming): DocumentEditorService {
    return new DocumentEditorService(
      {
        logger: { log: (_level, _component, message, data) => this.logged.push({ message, data }) },
        showWindow: () => undefined,
        onNeedsAccount: (host) => this.needsAccount.push(host),
        broadcast: (state) => this.states.push(state),
        prompt: (question) => {
          this.questions.push(question);
          return Promise.resolve(this.answer);
        },
      },
      timing,
    );
  }
}
