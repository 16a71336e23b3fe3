import { createHash, createPrivateKey, randomUUID, X509Certificate } from 'node:crypto';
import { link, mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { generate } from 'selfsigned';

export interface SiteCertificate {
  key: string;
  cert: string;
  /** Base64 SHA-256 of the public key, as browsers take it to trust this certificate. */
  keyHash: string;
}

const DAY_MS = 24 * 60 * 60 * 1000;

/**
 * The certificate in the folder, made at the first start. Runs that begin at the same time agree on
 * one; it is made anew only when it ends soon or lacks a name.
 */
export async function siteCertificate(folder: string, names: string[]): Promise<SiteCertificate> {
  const file = join(folder, 'certificate.pem');
  const kept = await keptCertificate(file, names);
  if (kept) return kept;
  const made = await newCertificate(names);
  await mkdir(folder, { recursive: true });
  const draft = join(folder, `${randomUUID()}.pem`);
  await writeFile(draft, made.key + made.cert, { mode: 0o600 });
  // Fails when there is one: another run was quicker, or it can't be used any more.
  const place = (): Promise<SiteCertificate | undefined> =>
    link(draft, file).then(
      () => made,
      () => keptCertificate(file, names),
    );
  let placed = await place();
  if (!placed) {
    await rm(file, { force: true });
    placed = await place();
  }
  await rm(draft);
  return placed ?? made;
}

async function keptCertificate(
  file: string,
  names: string[],
): Promise<SiteCertificate | undefined> {
  try {
    const text = await readFile(file, 'utf8');
    const [key = '', cert = ''] = text.match(/-----BEGIN [^]*?-----END [A-Z ]+-----\n?/g) ?? [];
    const parsed = new X509Certificate(cert);
    const isUsable =
      parsed.checkPrivateKey(createPrivateKey(key)) &&
      Date.parse(parsed.validTo) > Date.now() + DAY_MS &&
      names.every((name) => parsed.subjectAltName?.includes(`DNS:${name}`));
    return isUsable ? { key, cert, keyHash: keyHashOf(parsed) } : undefined;
  } catch {
    // Missing or damaged: a new one takes its place.
    return undefined;
  }
}

export async function newCertificate(names: string[]): Promise<SiteCertificate> {
  const made = await generate([{ name: 'commonName', value: names[0] ?? 'localhost' }], {
    keyType: 'ec',
    algorithm: 'sha256',
    notAfterDate: new Date(Date.now() + 365 * DAY_MS),
    extensions: [
      { name: 'subjectAltName', altNames: names.map((value) => ({ type: 2 as const, value })) },
    ],
  });
  const keyHash = keyHashOf(new X509Certificate(made.cert));
  return { key: made.private, cert: made.cert, keyHash };
}

function keyHashOf(certificate: X509Certificate): string {
  const publicKey = certificate.publicKey.export({ type: 'spki', format: 'der' });
  return createHash('sha256').update(publicKey).digest('base64');
}
