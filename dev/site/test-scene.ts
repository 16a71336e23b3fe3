import { afterAll, beforeAll, beforeEach } from 'vitest';
import type { SiteSession } from './session-client';
import { ACME, startTestSite, type TestSite } from './testing';
import type { Project, Task } from './world/records';

/** A site for the tests of one file, as new before each of them, with two people signed in. */
interface Scene {
  test: TestSite;
  /** The main person. */
  nora: SiteSession;
  /** A colleague without special rights. */
  jonas: SiteSession;
  taskNamed(name: string): Promise<Task>;
  projectNamed(name: string): Promise<Project>;
}

export function siteScene(): Scene {
  const named = async <Row extends { name: string }>(rows: Promise<Row[]>, name: string) => {
    const found = (await rows).find((row) => row.name === name);
    if (!found) throw new Error(`Nothing is called "${name}"`);
    return found;
  };
  // The hooks fill in the rest before the first test runs.
  const scene = {
    taskNamed: (name) => named(scene.test.control.records(ACME, 'tasks'), name),
    projectNamed: (name) => named(scene.test.control.records(ACME, 'projects'), name),
  } as Scene;
  beforeAll(async () => {
    scene.test = await startTestSite();
  });
  beforeEach(async () => {
    await scene.test.control.reset();
    scene.nora = await scene.test.signedIn();
    scene.jonas = await scene.test.signedIn('jonas.weber@acme.example');
  });
  afterAll(() => scene.test.stop());
  return scene;
}

/** "2026-01-31" some days from now. */
export function day(offset: number): string {
  const date = new Date();
  date.setDate(date.getDate() + offset);
  const two = (value: number): string => String(value).padStart(2, '0');
  return `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`;
}
