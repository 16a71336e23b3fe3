/*
 * Text that somebody has typed and not sent yet. A page that is shown anew, because another of its
 * forms was sent or the tab was opened again, takes it over.
 */

type Field = HTMLInputElement | HTMLTextAreaElement;

function textFields(frame: ParentNode): Field[] {
  return [...frame.querySelectorAll<Field>('form textarea, form input:not([type=hidden])')].filter(
    (field) => field instanceof HTMLTextAreaElement || !['file', 'checkbox'].includes(field.type),
  );
}

function nameOf(field: Field): string {
  return `${field.form?.getAttribute('action')} ${field.name}`;
}

export function draftsIn(frame: ParentNode, sent?: HTMLFormElement): Map<string, string> {
  const changed = textFields(frame).filter(
    (field) => field.value !== field.defaultValue && field.form !== sent,
  );
  return new Map(changed.map((field) => [nameOf(field), field.value]));
}

export function restoreDrafts(frame: ParentNode, drafts: Map<string, string>): void {
  for (const field of textFields(frame)) field.value = drafts.get(nameOf(field)) ?? field.value;
}

/** Who leaves the site over a text that isn't sent is asked first, and so is who quits the app. */
export function holdDrafts(): void {
  addEventListener('beforeunload', (event) => {
    const frame = document.getElementById('frame');
    const isTyped = (field: Field): boolean =>
      field.form?.method === 'post' && field.value !== field.defaultValue;
    if (frame && textFields(frame).some(isTyped)) event.preventDefault();
  });
}
