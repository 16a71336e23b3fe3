const FENCED = /(?:`{3}|~{3})[\w-]*[ \t]*\r?\n([\s\S]*?)(?:`{3}|~{3})/g;

/** The first JSON object or array in an AI's answer; null when there is none, or it isn't valid. */
export function parseAIJson(answer: unknown, isValid: (value: unknown) => boolean = () => true) {
  if (typeof answer !== 'string') return null;
  const blocks = [...answer.matchAll(FENCED)].map(([, block = '']) => block);
  for (const candidate of [...blocks, answer]) {
    const found = firstValueIn(candidate);
    if (found) return accepts(isValid, found.value) ? found.value : null;
  }
  return null;
}

function accepts(isValid: (value: unknown) => boolean, value: unknown): boolean {
  try {
    return isValid(value);
  } catch {
    return false;
  }
}

function firstValueIn(text: string): { value: object } | null {
  for (const { index } of text.matchAll(/[{[]/g)) {
    const end = closeOf(text, index);
    if (end === null) continue;
    try {
      return { value: JSON.parse(text.slice(index, end + 1)) as object };
    } catch {
      // An inner bracket may begin a sound value.
    }
  }
  return null;
}

/** Where the bracket at `start` closes; null when the brackets don't match. */
function closeOf(text: string, start: number): number | null {
  const expected: string[] = [];
  let isInText = false;
  for (let place = start; place < text.length; place += 1) {
    const sign = text[place];
    if (isInText) {
      if (sign === '\\') place += 1;
      else if (sign === '"') isInText = false;
    } else if (sign === '"') isInText = true;
    else if (sign === '{') expected.push('}');
    else if (sign === '[') expected.push(']');
    else if (sign === '}' || sign === ']') {
      if (expected.pop() !== sign) return null;
      if (expected.length === 0) return place;
    }
  }
  return null;
}
