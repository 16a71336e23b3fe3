import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { provideControl } from '../../controls';
import { readSettings, SETTINGS_VARIABLE } from '../../settings';
import { requireReady } from '../core/app/readiness';

type Keyring = 'available' | 'absent' | 'basic_text' | 'other computer';

declare module '../../controls' {
  interface Controls {
    /** "other computer" keeps the keyring but not its key, so that older texts can't be read. */
    'storage.setKeyring': (state: Keyring) => void;
  }
}

let keyring: Keyring = 'available';
let key: Buffer | undefined;

/** Runs with a home keep their key there, as a keyring would; unit tests have one of their own. */
function keyringKey(): Buffer {
  if (key) return key;
  if (!process.env[SETTINGS_VARIABLE]) return (key = randomBytes(32));
  const file = path.resolve(readSettings(process.env).home, 'keyring');
  try {
    key = readFileSync(file);
  } catch {
    key = randomBytes(32);
    mkdirSync(path.dirname(file), { recursive: true });
    writeFileSync(file, key, { mode: 0o600 });
  }
  return key;
}

const version = Buffer.from('v11');

function encrypt(text: string): Buffer {
  requireReady('safeStorage cannot be used before app is ready');
  if (keyring === 'absent') throw new Error('Encryption is not available.');
  const nonce = randomBytes(12);
  const cipher = createCipheriv('aes-256-gcm', keyringKey(), nonce);
  const body = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
  return Buffer.concat([version, nonce, cipher.getAuthTag(), body]);
}

function decrypt(encrypted: Buffer): string {
  requireReady('safeStorage cannot be used before app is ready');
  if (keyring === 'absent') throw new Error('Decryption is not available.');
  if (!encrypted.subarray(0, 3).equals(version)) {
    throw new Error('Error while decrypting the ciphertext provided to safeStorage.');
  }
  const decipher = createDecipheriv('aes-256-gcm', keyringKey(), encrypted.subarray(3, 15));
  decipher.setAuthTag(encrypted.subarray(15, 31));
  return Buffer.concat([decipher.update(encrypted.subarray(31)), decipher.final()]).toString(
    'utf8',
  );
}

export const safeStorage = {
  isAsyncEncryptionAvailable: async () => keyring !== 'absent',
  encryptStringAsync: async (text: string) => encrypt(text),
  decryptStringAsync: async (encrypted: Buffer) => ({
    result: decrypt(encrypted),
    shouldReEncrypt: false,
  }),
  getSelectedStorageBackend: () => (keyring === 'basic_text' ? 'basic_text' : 'gnome_libsecret'),
} satisfies Partial<Electron.SafeStorage>;

provideControl('storage.setKeyring', (state) => {
  keyring = state;
  if (state === 'other computer') key = randomBytes(32);
});
