import type { LogLevel } from '@common/logging/records';
import type { SettingsRecord } from '@common/settings/records';
import type { linkHandler } from '@main/document-editor/links/link-handler';

interface SchemeClaimsOptions {
  linkHandler: Pick<typeof linkHandler, 'check' | 'claim' | 'release'>;
  loadSettings(): Promise<SettingsRecord | null>;
  keepForDocumentEditor(settings: SettingsRecord | null): boolean;
  log(level: LogLevel, message: string): void;
}

export type SchemeClaim = { ok: true; release(): void } | { ok: false };

/** Makes the app the system's handler of its own links for as long as a sign-in needs them. */
export function createSchemeClaims(options: SchemeClaimsOptions) {
  const { linkHandler, loadSettings, keepForDocumentEditor, log } = options;
  let held = 0;
  /** Until the scheme is given back: a new claim may come while the settings are still read. */
  let isTaken = false;
  let released: Promise<unknown> = Promise.resolve();

  async function giveBack(): Promise<void> {
    const settings = await loadSettings().catch(() => null);
    if (held > 0 || !isTaken) return;
    isTaken = false;
    if (keepForDocumentEditor(settings)) return;
    released = linkHandler.release().catch(() => {});
  }

  function hold(): SchemeClaim {
    held += 1;
    let isReleased = false;
    return {
      ok: true,
      release() {
        if (isReleased) return;
        isReleased = true;
        held -= 1;
        // The system may refuse; then the app stays the handler, which harms nobody.
        if (held === 0) void giveBack().catch(() => {});
      },
    };
  }

  return {
    async claim(): Promise<SchemeClaim> {
      if (isTaken) return hold();
      await released;
      if (await linkHandler.check()) return { ok: true, release() {} };
      if (!(await linkHandler.claim())) {
        log('WARN', 'The OS refused lumivane:// links for the sign-in');
        return { ok: false };
      }
      log('INFO', 'Took lumivane:// links for the sign-in');
      isTaken = true;
      return hold();
    },
    held: (): number => held,
  };
}
