import type { Installation } from '../world/records';
import type { Random } from './random';

const MINUTES = `<h3>Decided</h3>
<ul><li>We start with the smallest part and show it early.</li><li>Texts come from the client, <strong>two weeks</strong> before each step.</li></ul>
<h3>Open</h3>
<ul><li>Who answers questions in the holidays?</li><li>Do we need a second test device?</li></ul>`;

const HOW_TO = `<p>For everybody who joins later.</p>
<ol><li>Read the brief in the files.</li><li>Take a task from the first list.</li><li>Log your time on the task, not on the project.</li></ol>`;

const NOTEBOOKS = [
  {
    name: 'Minutes of the first meeting',
    description: 'What we decided, what is open',
    content: MINUTES,
  },
  { name: 'How we work here', description: 'For everybody who joins later', content: HOW_TO },
];

export function addNotebooks(site: Installation, random: Random): void {
  for (const { id: projectId, name } of site.projects.all()) {
    for (const notebook of NOTEBOOKS) {
      if (name !== 'Everyday Work' && !random.chance(0.3)) continue;
      site.notebooks.add({ ...notebook, projectId, version: 1 });
    }
  }
}
