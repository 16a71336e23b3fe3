import { refresh, toast } from './navigation';

/** "Edit File" locks the file for its editor, then hands it to the desktop app. */
async function editFile({ editFile: id = '', version, olderLink }: DOMStringMap): Promise<void> {
  const query = new URLSearchParams(version && { version });
  const response = await fetch(`/projects/api/v3/documentEditor/${id}/getToken.json?${query}`);
  if (!response.ok) {
    toast(
      response.status === 423
        ? 'Somebody else is editing this file.'
        : 'This file can’t be edited.',
    );
    return;
  }
  const { userId } = (await response.json()) as { userId: number };
  const link = new URLSearchParams({ host: location.host, file: id, user: String(userId) });
  if (version) link.set('version', version);
  // First, because leaving for another program ends what the page is loading.
  await refresh();
  location.assign(
    // Sites that were not updated for long name no file.
    olderLink ? `lumivane://edit-${version ?? 0}-us` : `lumivane://document-editor/edit?${link}`,
  );
}

export function startFiles(): void {
  document.addEventListener('click', (event) => {
    const button =
      event.target instanceof Element ? event.target.closest('[data-edit-file]') : null;
    if (button instanceof HTMLElement) void editFile(button.dataset);
  });
  document.addEventListener('change', (event) => {
    const field = event.target;
    if (field instanceof HTMLInputElement && 'submitOnChange' in field.dataset) {
      field.form?.requestSubmit();
    }
  });
}
