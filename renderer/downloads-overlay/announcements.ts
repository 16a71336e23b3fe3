import type { DownloadRow } from '@common/tabs/records';

type Phase = DownloadRow['phase'];

const NEWS: Record<Phase, string> = {
  downloading: 'Downloading',
  completed: 'Downloaded',
  failed: "Couldn't download",
};

/** Tells screen readers what became of each download, once. */
export function createAnnouncer(): (rows: readonly DownloadRow[]) => string | null {
  let announced = new Map<number, Phase>();
  return (rows) => {
    const news = rows
      .filter(({ id, phase }) => announced.get(id) !== phase)
      .map(({ phase, name }) => `${NEWS[phase]} ${name}`);
    announced = new Map(rows.map(({ id, phase }) => [id, phase]));
    return news.length > 0 ? news.join('. ') : null;
  };
}
