import { expect, it } from 'vitest';
import { formatFileSize } from './format-file-size';

it.each([
  [0, '0 B'],
  [1023, '1023 B'],
  [1024, '1 KB'],
  [1536, '2 KB'],
  [1_048_575, '1024 KB'],
  [1_048_576, '1.0 MB'],
  [10_485_759, '10.0 MB'],
  [10_485_760, '10 MB'],
  [1_073_741_824, '1.0 GB'],
  [undefined, '0 B'],
])('writes %s bytes as %s', (bytes, text) => {
  expect(formatFileSize(bytes)).toBe(text);
});
