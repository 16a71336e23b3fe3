import { shell } from 'electron';
import { beforeEach, expect, it, vi } from 'vitest';
import { log } from './logger';
import { openExternalSafe, openExternalSafeAsync } from './external-links';

vi.mock('./logger', async (original) => ({ ...(await original<object>()), log: vi.fn() }));

const open = vi.spyOn(shell, 'openExternal').mockResolvedValue();

beforeEach(() => vi.clearAllMocks());

it.each(['https://acme.lumivane.example/', 'HTTP://x.example', 'mailto:a@b.example'])(
  'opens %s',
  (url) => {
    expect(openExternalSafe(url, 'test')).toBe(true);
    expect(open).toHaveBeenCalledWith(url);
  },
);

it.each([
  ['file:///etc/passwd', { scheme: 'file:', url: 'file:[redacted]' }],
  ['lumivane://auth?code=secret', { scheme: 'lumivane:', url: 'lumivane://[redacted]' }],
  ['lumivane:auth?code=secret', { scheme: 'lumivane:', url: 'lumivane://[redacted]' }],
  [' lumivane://auth?code=secret', { scheme: 'lumivane:', url: 'lumivane://[redacted]' }],
  ['not an address', { scheme: undefined, url: 'not an address' }],
])('refuses %s and says so in the log', async (url, data) => {
  expect(openExternalSafe(url, 'test')).toBe(false);
  await expect(openExternalSafeAsync(url, 'test')).rejects.toThrow(
    'refused by the scheme allowlist',
  );
  expect(open).not.toHaveBeenCalled();
  expect(log).toHaveBeenCalledWith('WARN', 'UrlSafety', expect.any(String), {
    ...data,
    source: 'test',
  });
});
