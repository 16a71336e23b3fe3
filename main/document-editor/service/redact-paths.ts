/** Paths tell the person's name, and what the files are about. */
const PATH = /(?:[A-Za-z]:\\|\/(?:Users|home|var|private|tmp)\/)[^'"\r\n]*/g;

export const redactPaths = (text: string): string => text.replace(PATH, '<path>');
