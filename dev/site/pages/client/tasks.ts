/** Tasks can be dragged out of the page: as a task, a link, or text. */
export function startTaskDragging(): void {
  document.addEventListener('dragstart', (event) => {
    const row = event.target instanceof Element ? event.target.closest('[data-task]') : null;
    if (!(row instanceof HTMLElement) || !event.dataTransfer) return;
    const id = Number(row.dataset.task);
    const address = `${location.origin}/app/tasks/${id}`;
    const link = document.createElement('a');
    link.href = address;
    link.textContent = row.querySelector('.name')?.textContent?.trim() ?? address;
    event.dataTransfer.setData('lumivane/task', JSON.stringify({ id }));
    event.dataTransfer.setData('text/uri-list', address);
    event.dataTransfer.setData('text/plain', address);
    event.dataTransfer.setData('text/html', link.outerHTML);
    event.dataTransfer.effectAllowed = 'copyLink';
  });
}
