import { createHash, X509Certificate } from 'node:crypto';
import type { RequestOptions } from 'node:https';
import type { TLSSocket } from 'node:tls';
import { readSettings } from '../../settings';

const matches = (pattern: string, host: string): boolean =>
  pattern.startsWith('*.') ? host.endsWith(pattern.slice(1)) : host === pattern;

/** Leads the site's hosts to the local site, as the browser's own rules do for pages. */
export function routeOf(address: URL): RequestOptions {
  const { site } = readSettings(process.env);
  if (!site?.hosts.some((pattern) => matches(pattern, address.hostname))) return {};
  return {
    hostname: '127.0.0.1',
    port: site.port,
    servername: address.hostname,
    // The site's certificate is trusted by its key, see `provesKey`.
    rejectUnauthorized: false,
  };
}

export function provesKey(socket: TLSSocket): boolean {
  const { site } = readSettings(process.env);
  const certificate = socket.getPeerX509Certificate();
  if (!site || !(certificate instanceof X509Certificate)) return false;
  const key = certificate.publicKey.export({ type: 'spki', format: 'der' });
  return createHash('sha256').update(key).digest('base64') === site.keyHash;
}
