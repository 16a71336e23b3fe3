import type { ProblemReport, ReportPreview, ReportSaveResult } from '@common/support/records';
import { freeFileName } from '@common/files/free-file-name';
import { log } from '@main/shared/logger';
import { chooseWhereToSave } from '@main/shared/system-dialogs';
import { app, BrowserWindow, shell, type WebContents } from 'electron';
import { existsSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import path from 'node:path';
import { defaultBundleName } from './bundle-name';
import type { RedactOptions } from './redaction/redact-text';
import { whatHappenedFile } from './what-happened';
import { createZip } from './zip';

interface KeptReport {
  report: ProblemReport;
  savedPath: string | null;
}

/** The last report of each page that asked for one: what the person has seen is what is saved. */
export class KeptReports {
  readonly #reports = new Map<WebContents, KeptReport>();

  constructor(
    private readonly build: () => Promise<ProblemReport>,
    private readonly redactOptions: () => Promise<RedactOptions>,
  ) {}

  async preview(page: WebContents): Promise<ReportPreview> {
    const report = await this.build();
    if (!page.isDestroyed()) {
      if (!this.#reports.has(page)) page.once('destroyed', () => this.#reports.delete(page));
      this.#reports.set(page, { report, savedPath: null });
    }
    log('INFO', 'ReportProblem', 'Problem report built for preview', {
      files: report.files.length,
    });
    return {
      createdAt: report.createdAt,
      notIncluded: report.notIncluded,
      files: report.files.map((file) => ({
        ...file,
        items: file.items ?? null,
        size: Buffer.byteLength(file.content),
      })),
    };
  }

  async save(page: WebContents, note: unknown): Promise<ReportSaveResult> {
    const kept = this.#reports.get(page);
    if (!kept) {
      const error = 'The report is no longer available. Close this window and open it again.';
      return { saved: false, error };
    }
    const createdAt = new Date(kept.report.createdAt);
    const noteFile = whatHappenedFile(note, await this.redactOptions());
    // Whoever has closed the window isn't asked for a place any more.
    if (page.isDestroyed()) return { saved: false, canceled: true };
    const files = noteFile ? [...kept.report.files, noteFile] : kept.report.files;
    const target = await askWhere(page, defaultBundleName(createdAt));
    if (!target) return { saved: false, canceled: true };
    try {
      const members = files.map(({ path: name, content }) => ({ name, data: content }));
      const archive = await createZip(members, createdAt);
      await writeFile(target, archive);
      kept.savedPath = target;
      log('INFO', 'ReportProblem', 'Problem report saved', {
        files: files.length,
        bytes: archive.length,
        withNote: noteFile !== null,
      });
    } catch (error) {
      const code = error instanceof Error && 'code' in error ? String(error.code) : null;
      const record = { error: code ?? String(error) };
      log('ERROR', 'ReportProblem', 'Problem report could not be saved', record);
      const sentence = `The report could not be saved there (${code ?? 'error'}). Try another folder.`;
      return { saved: false, error: sentence };
    }
    shell.showItemInFolder(target);
    return { saved: true, fileName: path.basename(target), withNote: noteFile !== null };
  }

  /** Shows the saved file in the file manager. */
  reveal(page: WebContents): void {
    const savedPath = this.#reports.get(page)?.savedPath;
    if (savedPath) shell.showItemInFolder(savedPath);
  }
}

async function askWhere(page: WebContents, name: string): Promise<string | null> {
  const { canceled, filePath } = await chooseWhereToSave(BrowserWindow.fromWebContents(page), {
    title: 'Save problem report',
    defaultPath: path.join(app.getPath('downloads'), name),
    filters: [{ name: 'Zip archive', extensions: ['zip'] }],
  });
  if (canceled || !filePath) return null;
  if (/\.zip$/i.test(filePath)) return filePath;
  // Nobody was asked about a file that has this name.
  const { dir, base } = path.parse(`${filePath}.zip`);
  return path.join(
    dir,
    freeFileName(base, (free) => existsSync(path.join(dir, free))),
  );
}
