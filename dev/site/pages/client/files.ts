import { toast } from './navigation';

/** "Edit File" locks the file for its editor, then hands it to the desktop app. */
async function editFile(id: string): Promise<void> {
  const response = await fetch(`/projects/api/v3/documentEditor/${id}/getToken.json`);
  if (!response.ok) {
    toast(
      response.status === 423
        ? 'Somebody else is editing this file.'
        : 'This file can’t be edited.',
    );
    return;
  }
  const { userId } = (await response.json()) as { userId: number };
  const query = new URLSearchParams({ host: location.host, file: id, user: String(userId) });
  location.assign(`lumivane://document-editor/edit?${query}`);
}

export function startFiles(): void {
  document.addEventListener('click', (event) => {
    const button =
      event.target instanceof Element ? event.target.closest('[data-edit-file]') : null;
    if (button instanceof HTMLElement) void editFile(button.dataset.editFile ?? '');
  });
  document.addEventListener('change', (event) => {
    const field = event.target;
    if (field instanceof HTMLInputElement && 'submitOnChange' in field.dataset) {
      field.form?.requestSubmit();
    }
  });
}
