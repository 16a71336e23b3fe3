const KB = 1024;
const MB = 1024 * KB;
const GB = 1024 * MB;

/** "1023 B", "2 KB", "5.0 MB", "10 MB", "1.0 GB". */
export function formatFileSize(bytes: unknown): string {
  const size = typeof bytes === 'number' && !Number.isNaN(bytes) ? bytes : 0;
  if (size < KB) return `${size} B`;
  if (size < MB) return `${Math.round(size / KB)} KB`;
  if (size < GB) return `${(size / MB).toFixed(size < 10 * MB ? 1 : 0)} MB`;
  return `${(size / GB).toFixed(1)} GB`;
}
