import path from 'node:path';

/** Files that only show something. Programs, scripts and installers are never started from here. */
const EXTENSIONS: ReadonlySet<string> = new Set(
  [
    'pdf txt csv tsv md rtf log docx xlsx pptx odt ods odp pages numbers key',
    'png jpg jpeg gif webp bmp tif tiff heic heif avif',
    'mp3 m4a wav aac flac ogg mp4 m4v mov webm mkv avi zip',
  ].flatMap((names) => names.split(' ')),
);

export function canOpenSafely(fileName: string): boolean {
  return EXTENSIONS.has(path.extname(fileName).slice(1).toLowerCase());
}
