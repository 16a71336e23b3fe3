import { app } from 'electron';
import { readFileSync } from 'node:fs';
import path from 'node:path';

/** What packaging writes into the app's package file. */
interface PackageMetadata {
  name?: string;
  productName?: string;
  /** A managed build never updates itself. */
  lvManagedBuild?: boolean | string;
  /** False or "off" leaves every AI feature out. */
  lvAiFeatures?: boolean | string;
}

let metadata: PackageMetadata | undefined;

function packageMetadata(): PackageMetadata {
  if (metadata) return metadata;
  try {
    const file = path.join(app.getAppPath(), 'package.json');
    metadata = JSON.parse(readFileSync(file, 'utf8')) as PackageMetadata;
  } catch {
    metadata = {};
  }
  return metadata;
}

/** The part of the version after its first hyphen, up to the next dot; "latest" for a release. */
export function channelOf(version: string): string {
  return /-([^.]+)/.exec(version)?.[1] ?? 'latest';
}

export const getChannel = (): string => channelOf(app.getVersion());

/** Released to everybody. */
export const isProductionBuild = (): boolean => app.isPackaged && getChannel() === 'latest';

export function isManagedBuild(): boolean {
  const { lvManagedBuild } = packageMetadata();
  return lvManagedBuild === true || lvManagedBuild === 'true';
}

export function aiPolicyFromMetadata({ lvAiFeatures }: PackageMetadata): 'on' | 'off' {
  const isOff =
    lvAiFeatures === false ||
    (typeof lvAiFeatures === 'string' && lvAiFeatures.trim().toLowerCase() === 'off');
  return isOff ? 'off' : 'on';
}

export const getAIFeaturesPolicy = (): 'on' | 'off' => aiPolicyFromMetadata(packageMetadata());

export function titledAppName(name: string, channel = getChannel()): string {
  return channel === 'latest' ? name : `${name} — ${channel}`;
}

/** The app's name as window titles show it. */
export function appTitle(): string {
  const { productName, name } = packageMetadata();
  return titledAppName(productName ?? name ?? app.getName());
}
