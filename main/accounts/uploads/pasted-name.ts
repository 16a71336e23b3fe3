import path from 'node:path';
import { extensionForType, knownTypeOf } from './file-types';

const MAX_NAME_LENGTH = 200;
const MAX_KEPT_EXTENSION = 20;

/** A file name for pasted content, from the name and type that the page gives. */
export function pastedName(given: string, type: string): string {
  const extension = (type && extensionForType(type)) || '';
  const name = withoutControls(given.split(/[\\/]/).at(-1) ?? '').trim();
  if (!name) return `pasted-file${extension}`;
  return shortened(extension && !knownTypeOf(name) ? name + extension : name);
}

function withoutControls(text: string): string {
  // eslint-disable-next-line no-control-regex -- they are what is taken out
  return text.replace(/[\x00-\x1f\x7f]/g, '');
}

function shortened(name: string): string {
  const characters = [...name];
  if (characters.length <= MAX_NAME_LENGTH) return name;
  const extension = [...path.extname(name)];
  const kept = extension.length <= MAX_KEPT_EXTENSION ? extension : [];
  const stem = characters.slice(0, MAX_NAME_LENGTH - kept.length).join('');
  return stem.trim() + kept.join('');
}
