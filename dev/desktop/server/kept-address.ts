import { readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import type { DesktopAddress } from './address';

type KeptAddress = Pick<DesktopAddress, 'port' | 'token'>;

const fileOf = (home: string): string => path.join(home, '.address.json');

/** Where the app was last reached on this home, so that a view that is still open finds it again. */
export function keptAddress(home: string): KeptAddress | undefined {
  try {
    return JSON.parse(readFileSync(fileOf(home), 'utf8')) as KeptAddress;
  } catch {
    return undefined;
  }
}

/** Whoever reads the token controls the app, so only its owner may. */
export function keepAddress(home: string, { port, token }: DesktopAddress): void {
  writeFileSync(fileOf(home), JSON.stringify({ port, token }), { mode: 0o600 });
}
