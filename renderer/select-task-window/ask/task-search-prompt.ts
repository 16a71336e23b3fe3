import { tsToLocalDateStr } from '@common/time/local-day';
import { extractKeywords, normalizeName } from '../search/keywords';

const LONGEST_SEARCH = 300;
const LONGEST_TASK_NAME = 80;
const MOST_NAMES = 300;
/** Characters of project names, and as many of task lists. Beside tasks they have to make room. */
const NAMES_ROOM = 1500;
const NAMES_ROOM_BESIDE_TASKS = 600;
/** Characters of a prompt with tasks. Prompts above 5,000 are cut off at their end. */
const BUDGET = 4800;

export interface SearchContext {
  projectNames: readonly string[];
  tasklistNames: readonly string[];
  today: Date;
}

export interface NamedTask {
  id: string;
  name: string;
}

const oneLine = (text: string): string => text.replace(/[\r\n\u2028\u2029]+/g, ' ').trim();
const lineOf = ({ id, name }: NamedTask): string => `${id}: ${name}`;

export function buildTaskSearchPrompt(
  searchText: string,
  { projectNames, tasklistNames, today }: SearchContext,
  tasks: readonly NamedTask[] = [],
): string {
  const search = oneLine(searchText).slice(0, LONGEST_SEARCH);
  const room = tasks.length ? NAMES_ROOM_BESIDE_TASKS : NAMES_ROOM;
  const tasklists = namesFor(search, tasklistNames, room);
  const projects = namesFor(search, projectNames, room);
  return [
    'Turn a search for a task into filters. Answer with only a JSON object, without any other text.',
    `{"keywords":["word"],"projectName":"Project name","dueWithinDays":7,"includeCompleted":false${tasks.length ? ',"taskIds":[123]' : ''}}`,
    'Rules:',
    '- keywords: 1 to 5 single words that are likely to stand in the task\'s name. No project names, no dates, no words such as "task" or "due".',
    '- projectName: only when the search names one of the projects listed below, copied exactly. Otherwise leave it out.',
    `- dueWithinDays: only when the search says when the task is due, as days from today: 0 is today, this week runs until Sunday. Today is ${dayText(today)}.`,
    '- includeCompleted: true only when the search asks for completed or done tasks. Otherwise leave it out.',
    ...(tasks.length
      ? [
          '- taskIds: up to 25 ids, copied from the tasks listed at the end, that match the search best. Leave it out when none match.',
        ]
      : []),
    '',
    `Search: ${search}`,
    '',
    ...(tasklists.length ? ['Task lists in the selected project:', ...tasklists, ''] : []),
    'Projects:',
    ...(projects.length ? projects : ['(none loaded)']),
    ...(tasks.length
      ? ['', 'Tasks in the selected project (id: name):', ...tasks.map(lineOf)]
      : []),
  ].join('\n');
}

/** As many of a project's tasks as a prompt holds, and whether others had to stay out. */
export function fitTasksToBudget(
  searchText: string,
  context: SearchContext,
  candidates: readonly { id: unknown; name: unknown }[],
  hasMore: boolean,
): { tasks: NamedTask[]; isCut: boolean } {
  const known = new Map<string, NamedTask>();
  for (const candidate of candidates) {
    const id = String(candidate.id ?? '').trim();
    const name = oneLine(String(candidate.name ?? '')).slice(0, LONGEST_TASK_NAME);
    if (/^\d+$/.test(id) && name && !known.has(id)) known.set(id, { id, name });
  }
  const all = [...known.values()];
  const [first] = all;
  let length = first
    ? buildTaskSearchPrompt(searchText, context, [first]).length - lineOf(first).length - 1
    : 0;
  const end = all.findIndex((task) => {
    length += lineOf(task).length + 1;
    return length > BUDGET;
  });
  const tasks = end < 0 ? all : all.slice(0, end);
  return { tasks, isCut: hasMore || tasks.length < all.length };
}

/** Each name once. When they are too many, those first that the search may mean. */
function namesFor(search: string, names: readonly string[], room: number): string[] {
  const known = new Map<string, string>();
  for (const name of names.map(oneLine)) {
    const key = normalizeName(name);
    if (key && !known.has(key)) known.set(key, name);
  }
  const all = [...known.values()];
  if (all.length <= MOST_NAMES && all.join('\n').length <= room) return all;
  const words = extractKeywords([search]);
  const isMeant = (name: string) => words.some((word) => name.toLowerCase().includes(word));
  const ranked = [...all.filter(isMeant), ...all.filter((name) => !isMeant(name))];
  let length = 0;
  const end = ranked.findIndex((name, index) => {
    length += name.length + 1;
    return length > room || index === MOST_NAMES;
  });
  return end < 0 ? ranked : ranked.slice(0, end);
}

function dayText(day: Date): string {
  const weekday = day.toLocaleDateString('en-US', { weekday: 'long' });
  return `${weekday} ${tsToLocalDateStr(day.getTime())}`;
}
