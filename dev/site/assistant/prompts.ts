/*
 * Answers the prompts that clients send, from the text given in them: no model, but an answer that
 * fits what was asked, in the form that was asked for.
 */

/** Lines between one that holds `start` and the next empty line. */
function section(prompt: string, start: string): string[] {
  const lines = prompt.split('\n');
  const from = lines.findIndex((line) => line.includes(start));
  if (from < 0) return [];
  const rest = lines.slice(from + 1);
  const end = rest.findIndex((line) => !line.trim());
  return rest.slice(0, end < 0 ? undefined : end);
}

/** What stands after "Name: " at the beginning of a line. */
function field(prompt: string, name: string): string {
  const line = prompt.split('\n').find((one) => one.startsWith(`${name}: `));
  return line?.slice(name.length + 2).trim() ?? '';
}

function words(text: string): string[] {
  return text.toLowerCase().match(/[\p{L}\p{N}]{4,}/gu) ?? [];
}

function sharedWords(a: string, b: string): number {
  const known = new Set(words(a));
  return new Set(words(b).filter((word) => known.has(word))).size;
}

function capital(text: string): string {
  return text.charAt(0).toUpperCase() + text.slice(1);
}

/** Lines that tell of something to do, without their list marks. */
function todoLines(text: string): string[] {
  return text
    .split(/\n|(?<=[.!?])\s+/)
    .map((line) => line.replace(/^\s*(?:[-*+]|\d+[.)])?\s*(?:\[[ xX]\])?\s*/, ''))
    .map((line) => line.replace(/[.!]+$/, '').trim())
    .filter((line) => words(line).length > 0);
}

function pickTasks(prompt: string): string {
  const titles = section(prompt, 'Window titles (').join(' ');
  const picks = section(prompt, 'Tasks (id | task | project):')
    .map((line) => line.split(' | '))
    .map(([id = '', task = '', project = '']) => ({
      id,
      fit: sharedWords(titles, task) * 2 + sharedWords(titles, project),
      reason: `The window titles mention ${task}`,
    }))
    .filter(({ fit }) => fit > 1)
    .toSorted((a, b) => b.fit - a.fit)
    .slice(0, 3)
    .map(({ id, reason }) => ({ id, reason }));
  return JSON.stringify({ picks });
}

/** The part of a title that most titles share; names of apps stand in all of them. */
function rulePattern(prompt: string): string {
  const rows = section(prompt, 'Window titles (').map((line) => line.split(' · '));
  const apps = rows.map(([, app = '']) => app);
  const titles = rows.map(([, , ...title]) => title.join(' · '));
  const isApp = prompt.includes('looks at the app');
  const holds = (text: string, part: string): boolean =>
    text.toLowerCase().includes(part.toLowerCase());
  const [pattern = ''] = titles
    .flatMap((title) => title.split(/\s[-–—|·]\s/))
    .filter((part) => words(part).length > 0 && !apps.some((app) => holds(part, app)))
    .map((part) => ({ part, count: titles.filter((title) => holds(title, part)).length }))
    .toSorted((one, other) => other.count - one.count)
    .map(({ part }) => part);
  return JSON.stringify(
    isApp ? { field: 'app', pattern: apps[0] } : { field: 'title', pattern: pattern.slice(0, 60) },
  );
}

function workSummary(prompt: string): string {
  const titles = prompt
    .split('\n')
    .flatMap((line) => /^- (.+) \([^()]+\)$/.exec(line)?.[1] ?? [])
    .slice(0, 3);
  const target = field(prompt, 'Lumivane task') || field(prompt, 'Assigned Lumivane task');
  const subject = target || field(prompt, 'Work block') || 'the task';
  return titles.length
    ? `Worked on ${subject}, mainly in ${titles.join(', ')}.`
    : `Worked on ${subject}.`;
}

const WEEKDAYS = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'];
const DAY_WORDS = new RegExp(
  `\\b(?:on )?(?:today|yesterday|tomorrow|${WEEKDAYS.join('|')})\\b`,
  'i',
);

/** The day that a text names, as "YYYY-MM-DD"; weekdays are the last ones or the next ones. */
function dayIn(text: string, today: string, weekdays: 'last' | 'next'): string | undefined {
  const written = /\d{4}-\d{2}-\d{2}/.exec(text)?.[0];
  const word = DAY_WORDS.exec(text)?.[0].toLowerCase().replace('on ', '');
  if (written || !word || !today) return written;
  const start = Date.parse(`${today}T00:00:00Z`);
  const ahead = (WEEKDAYS.indexOf(word) - new Date(start).getUTCDay() + 7) % 7 || 7;
  const days: Record<string, number> = { today: 0, yesterday: -1, tomorrow: 1 };
  const offset = days[word] ?? (weekdays === 'next' ? ahead : ahead - 7);
  return new Date(start + offset * 86_400_000).toISOString().slice(0, 10);
}

/** Prompts tell the date of the day somewhere in their rules. */
function todayIn(rules: string): string {
  return /\d{4}-\d{2}-\d{2}/.exec(rules)?.[0] ?? '';
}

const AMOUNTS = /(\d+(?:[.,]\d+)?)\s*(h(?:ours?|rs?)?|m(?:in(?:utes?|s)?)?)\b/gi;

function timeRequest(prompt: string): string {
  const request = field(prompt, 'Request');
  const minutes = [...request.matchAll(AMOUNTS)].reduce((sum, [, amount = '', unit = '']) => {
    const value = Number(amount.replace(',', '.'));
    return sum + (unit.toLowerCase().startsWith('h') ? value * 60 : value);
  }, 0);
  const date = dayIn(request, todayIn(prompt), 'last');
  const [target = '', ...more] = request
    .replace(AMOUNTS, ' ')
    .replace(DAY_WORDS, ' ')
    .split(/[:,;]\s/);
  const taskQuery = target
    .replace(/\s+/g, ' ')
    .trim()
    .replace(/^(?:(?:log|logged|spent|worked|working|on|for|to|the|of)\s+)+/i, '');
  return JSON.stringify({
    ...(minutes > 0 && { minutes: Math.round(minutes) }),
    ...(date && { date }),
    ...(taskQuery && { taskQuery }),
    ...(more.length > 0 && { description: capital(more.join(', ').trim()) }),
  });
}

function subtasks(prompt: string): string {
  const described = todoLines(field(prompt, 'Description')).slice(0, 6).map(capital);
  const name = field(prompt, 'Task').toLowerCase();
  const steps = [
    `Collect what is needed to ${name}`,
    'Write a first draft',
    'Ask a colleague to check it',
  ];
  return (
    described.length > 1 ? described : [...steps, 'Send the result to everyone involved']
  ).join('\n');
}

function taskFromText(prompt: string): string {
  const [rules = '', ...pasted] = prompt.split('\nText:\n');
  const text = pasted.join('\nText:\n').trim();
  const [first = '', ...others] = todoLines(text);
  const isListed = /^\s*(?:[-*+]|\d+[.)])\s/m.test(text);
  return JSON.stringify({
    name: capital(first).slice(0, 99),
    description: isListed ? '' : others.join('. '),
    priority: /\burgent|asap\b/i.test(text) ? 'high' : '',
    dueDate: dayIn(text, todayIn(rules), 'next') ?? '',
    subtasks: isListed ? others.slice(0, 12) : [],
  });
}

function taskSearch(prompt: string): string {
  const search = field(prompt, 'Search');
  const projects = section(prompt, 'Projects:').filter((name) => name !== '(none loaded)');
  const projectName = projects.find((name) => search.toLowerCase().includes(name.toLowerCase()));
  const rest = projectName
    ? search.replace(new RegExp(projectName.replace(/\W/g, '\\$&'), 'i'), '')
    : search;
  const fillers = [
    'task',
    'tasks',
    'with',
    'about',
    'this',
    'that',
    'week',
    'today',
    'from',
    'done',
  ];
  const keywords = words(rest)
    .filter((word) => !fillers.includes(word))
    .slice(0, 5);
  const tasks = section(prompt, 'Tasks in the selected project (id: name):');
  const taskIds = tasks
    .filter((line) => keywords.some((word) => line.toLowerCase().includes(word)))
    .map((line) => Number.parseInt(line, 10));
  return JSON.stringify({
    keywords,
    ...(projectName && { projectName }),
    ...(/\btoday\b/i.test(search) && { dueWithinDays: 0 }),
    ...(/\bweek\b/i.test(search) && { dueWithinDays: 7 }),
    includeCompleted: /\b(?:completed|done|finished)\b/i.test(search),
    ...(tasks.length > 0 && { taskIds }),
  });
}

function actionItems(prompt: string): string {
  const notes = prompt.slice(prompt.indexOf('\nNotes:\n') + 8);
  return todoLines(notes).slice(0, 50).map(capital).join('\n');
}

/** From the most special to the most general: some prompts hold the marks of several. */
const KINDS: [marks: string[], answer: (prompt: string) => string][] = [
  [['Tasks (id | task | project):'], pickTasks],
  [['The rule assigns the work to:'], rulePattern],
  [['Work block: ', '## App / window breakdown'], workSummary],
  [['Logged time: ', '## App / window breakdown'], workSummary],
  [['Read a request to log time worked', 'Request: '], timeRequest],
  [['Suggest up to 12 subtasks', 'Task: '], subtasks],
  [['\nText:\n'], taskFromText],
  [['Search: ', 'Projects:'], taskSearch],
  [['Notes:'], actionItems],
];

export function answerPrompt(prompt: string): string {
  const kind = KINDS.find(([marks]) => marks.every((mark) => prompt.includes(mark)));
  return kind ? kind[1](prompt) : `Here is a first draft.\n\n${capital(prompt.trim())}`;
}
