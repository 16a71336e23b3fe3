import { createHash, X509Certificate } from 'node:crypto';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { generate } from 'selfsigned';

export interface SiteCertificate {
  key: string;
  cert: string;
  /** Base64 SHA-256 of the public key, as browsers take it to trust this certificate. */
  keyHash: string;
}

const DAY_MS = 24 * 60 * 60 * 1000;

/** The certificate kept in the folder, or a new one when there is none that lasts. */
export async function siteCertificate(folder: string, names: string[]): Promise<SiteCertificate> {
  return (await keptCertificate(folder, names)) ?? (await newCertificate(folder, names));
}

async function keptCertificate(
  folder: string,
  names: string[],
): Promise<SiteCertificate | undefined> {
  try {
    const key = await readFile(join(folder, 'key.pem'), 'utf8');
    const cert = await readFile(join(folder, 'certificate.pem'), 'utf8');
    const parsed = new X509Certificate(cert);
    const lasts = Date.parse(parsed.validTo) > Date.now() + DAY_MS;
    const coversAll = names.every((name) => parsed.subjectAltName?.includes(`DNS:${name}`));
    return lasts && coversAll ? { key, cert, keyHash: keyHashOf(parsed) } : undefined;
  } catch {
    // Missing or damaged: a new one takes its place.
    return undefined;
  }
}

async function newCertificate(folder: string, names: string[]): Promise<SiteCertificate> {
  const made = await generate([{ name: 'commonName', value: names[0] ?? 'localhost' }], {
    keyType: 'ec',
    algorithm: 'sha256',
    notAfterDate: new Date(Date.now() + 365 * DAY_MS),
    extensions: [
      { name: 'subjectAltName', altNames: names.map((value) => ({ type: 2 as const, value })) },
    ],
  });
  await mkdir(folder, { recursive: true });
  await writeFile(join(folder, 'key.pem'), made.private, { mode: 0o600 });
  await writeFile(join(folder, 'certificate.pem'), made.cert);
  return {
    key: made.private,
    cert: made.cert,
    keyHash: keyHashOf(new X509Certificate(made.cert)),
  };
}

function keyHashOf(certificate: X509Certificate): string {
  const publicKey = certificate.publicKey.export({ type: 'spki', format: 'der' });
  return createHash('sha256').update(publicKey).digest('base64');
}
