import { safeStorage } from 'electron';

/** Whether texts can be encrypted for this user and computer alone. */
export async function canEncrypt(): Promise<boolean> {
  // Without a keyring Linux falls back to a key that is the same on every computer.
  if (process.platform === 'linux' && safeStorage.getSelectedStorageBackend() === 'basic_text') {
    return false;
  }
  return safeStorage.isAsyncEncryptionAvailable();
}

/** Answers Base64. */
export async function encrypt(text: string): Promise<string> {
  return (await safeStorage.encryptStringAsync(text)).toString('base64');
}

export function canDecrypt(): Promise<boolean> {
  return safeStorage.isAsyncEncryptionAvailable();
}

export async function decrypt(base64: string): Promise<string> {
  const { result } = await safeStorage.decryptStringAsync(Buffer.from(base64, 'base64'));
  return result;
}
