import releases from '../assets/releases.json';
import manifest from '../package.json';

/** Whoever is offered the update reads there what it brings. */
export function requireReleaseNotes(version = manifest.version): void {
  if (releases.some((release) => release.version === version)) return;
  throw new Error(`assets/releases.json doesn't say what is new in ${version}.`);
}
