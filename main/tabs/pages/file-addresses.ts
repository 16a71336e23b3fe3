import { parseWebAddress } from '@common/sign-in/address';

const FILE_ACTION = /viewfile|export|download/i;
const FILE_FOLDERS = new Set(['api', 'download', 'downloads', 'export', 'exports']);
const FILE_EXTENSIONS = new Set(
  (
    'csv tsv xls xlsx xlsm ods pdf doc docx odt rtf txt ppt pptx odp zip 7z rar gz tgz tar json xml ' +
    'ics png jpg jpeg gif webp svg bmp tif tiff heic mp3 wav m4a mp4 mov avi mkv webm eml msg psd ai ' +
    'sketch fig'
  ).split(' '),
);

/** Whether the address may lead to a file. Only the service knows. */
export function looksLikeFileUrl(address: string): boolean {
  const url = parseWebAddress(address);
  if (!url) return false;
  const { searchParams } = url;
  if (FILE_ACTION.test(searchParams.get('action') ?? '')) return true;
  const download = searchParams.get('download');
  if (download !== null && download !== 'false' && download !== '0') return true;
  if (searchParams.has('response-content-disposition')) return true;
  const segments = url.pathname.toLowerCase().split('/');
  if (segments.some((segment) => FILE_FOLDERS.has(segment))) return true;
  const name = segments.at(-1) ?? '';
  const dot = name.lastIndexOf('.');
  return dot > 0 && FILE_EXTENSIONS.has(name.slice(dot + 1));
}
