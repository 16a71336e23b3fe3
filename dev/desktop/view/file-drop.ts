import type { Connection } from '../server/connection';
import type { WindowFrame } from './window-frame';

async function upload(file: File): Promise<string> {
  const answer = await fetch(`dropped/${encodeURIComponent(file.name)}`, {
    method: 'POST',
    body: file,
  });
  if (!answer.ok) throw new Error(await answer.text());
  return answer.text();
}

// A file that misses a window would open in the browser, in front of the app.
for (const name of ['dragover', 'drop']) {
  addEventListener(name, (event) => event.preventDefault());
}

/** Files from the person's own computer can be dropped on the app's windows. */
export function attachFileDrop(connection: Connection, { content, snapshot }: WindowFrame): void {
  content.addEventListener('drop', (event) => {
    const box = content.getBoundingClientRect();
    const place = { x: event.clientX - box.left, y: event.clientY - box.top };
    Promise.all([...(event.dataTransfer?.files ?? [])].map(upload))
      .then((paths) =>
        connection.plain().input(snapshot.id, { type: 'dropFiles', ...place, paths }),
      )
      .catch((error: unknown) => console.error(error));
  });
}
