import { BrowserWindow, net } from 'electron';
import { createHash, X509Certificate } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { generate } from 'selfsigned';
import { expect, test, vi } from 'vitest';
import { SETTINGS_VARIABLE } from '../../settings';
import { startEngine, stopEngine } from './engine';

test("the service's hosts lead to the local site, for pages and requests, by its key alone", async () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'desktop-hosts-'));
  const { private: key, cert } = await generate([{ name: 'commonName', value: 'any' }]);
  const server = createServer({ key, cert }, (request, response) => {
    response.writeHead(200, { 'content-type': 'text/html' }).end(request.headers.host);
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const spki = new X509Certificate(cert).publicKey.export({ type: 'spki', format: 'der' });
  const site = {
    port: (server.address() as AddressInfo).port,
    keyHash: createHash('sha256').update(spki).digest('base64'),
    hosts: ['*.lumivane.example'],
  };
  const use = (settings: object): unknown =>
    vi.stubEnv(SETTINGS_VARIABLE, JSON.stringify({ site: settings }));
  const address = 'https://one.lumivane.example/';
  try {
    use(site);
    vi.stubEnv('https_proxy', 'http://127.0.0.1:9');
    startEngine({ profile: folder, locale: 'en-US', userAgent: 'Test', headless: true, site });
    const { webContents } = new BrowserWindow();
    await webContents.loadURL(address);
    expect(webContents.getURL()).toBe(address);
    expect(await webContents.executeJavaScript('document.body.innerText')).toBe(
      'one.lumivane.example',
    );
    expect(await (await net.fetch(address)).text()).toBe('one.lumivane.example');

    use({ ...site, keyHash: 'another key' });
    await expect(net.fetch(address)).rejects.toThrow('net::ERR_CERT_AUTHORITY_INVALID');
  } finally {
    await stopEngine();
    server.closeAllConnections();
    server.close();
    vi.unstubAllEnvs();
    rmSync(folder, { recursive: true, force: true, maxRetries: 3 });
  }
});
