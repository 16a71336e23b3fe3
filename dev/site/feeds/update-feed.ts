import { createHash } from 'node:crypto';
import type { SiteReply, SiteRequest, SiteRoute } from '../routes';
import { madeUpBytes } from '../storage/content';
import { sendDownload } from '../storage/send-bytes';
import { isBeta, releasesOf, type Release } from './releases';

const FOLDER = '/desktop';
/** About four seconds for a download: long enough to watch it and to cancel it. */
const INSTALLER = { size: 24_000_000, chunk: 240_000, pauseMs: 40 };

const SYSTEMS: Record<string, (version: string) => string> = {
  '': (version) => `Lumivane-Setup-${version}.exe`,
  '-mac': (version) => `Lumivane-${version}-mac.zip`,
  '-linux': (version) => `Lumivane-${version}.AppImage`,
  '-linux-arm64': (version) => `Lumivane-${version}-arm64.AppImage`,
};

/** Linux starts an installed update at once: it leaves a note beside itself, and ends. */
const PROGRAM = Buffer.from('#!/bin/sh\necho "$@" > "$0.started"\nexit\n');

function installerBytes(from: number, to: number): Buffer {
  const bytes = madeUpBytes(from, to);
  if (from < PROGRAM.length) PROGRAM.copy(bytes, 0, from);
  return bytes;
}

let checksum: string | undefined;

function installerChecksum(): string {
  checksum ??= createHash('sha512').update(installerBytes(0, INSTALLER.size)).digest('base64');
  return checksum;
}

/** The feed's file that offers a release to one operating system. */
function feedFile({ version, date, notes }: Release, fileName: string): string {
  return `version: ${version}
files:
  - url: ${fileName}
    sha512: ${installerChecksum()}
    size: ${INSTALLER.size}
path: ${fileName}
sha512: ${installerChecksum()}
releaseDate: '${date}'
releaseNotes: ${JSON.stringify(notes)}
`;
}

function releasesOn(channel: string, { world }: SiteRequest): Release[] {
  return ['latest', 'beta'].includes(channel) ? releasesOf(channel, world.newestRelease) : [];
}

function offer(request: SiteRequest): SiteReply {
  const [, channel = '', system = ''] = /^([a-z]+)(-.+)?$/.exec(request.params.channel ?? '') ?? [];
  const [release] = releasesOn(channel, request);
  const nameOf = SYSTEMS[system];
  if (!release || !nameOf) return { status: 404, body: 'Not found' };
  return {
    headers: { 'Content-Type': 'text/yaml; charset=utf-8', 'Cache-Control': 'no-cache' },
    body: feedFile(release, nameOf(release.version)),
  };
}

function history(request: SiteRequest): SiteReply {
  const releases = releasesOn(request.params.channel ?? '', request);
  const [newest] = releases;
  if (!newest) return { status: 404, body: 'Not found' };
  return {
    // As object storage answers. Whoever doesn't ask for the newest gets an old list for days.
    headers: { 'Last-Modified': new Date(newest.date).toUTCString() },
    body: releases.map((release) => ({
      version: release.version,
      name: `v${release.version}`,
      body: release.notes,
      date: release.date,
      prerelease: isBeta(release),
    })),
  };
}

function download(request: SiteRequest): SiteReply {
  const name = request.params.name ?? '';
  const isOffered = releasesOf('beta').some(({ version }) =>
    Object.values(SYSTEMS).some((nameOf) => nameOf(version) === name),
  );
  if (!isOffered) return { status: 404, body: 'Not found' };
  return sendDownload(request, {
    name,
    contentType: 'application/octet-stream',
    validator: `"${name}"`,
    read: installerBytes,
    ...INSTALLER,
  });
}

function feed(path: string, answer: SiteRoute['answer']): SiteRoute {
  return { host: 'feed', method: 'GET', path: FOLDER + path, access: 'open', answer };
}

export const updateFeedRoutes: SiteRoute[] = [
  feed('/releases/history/:channel.json', history),
  feed('/:channel.yml', offer),
  feed('/:name', download),
];
