import { execFile } from 'node:child_process';
import { mkdir, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

import { build } from 'esbuild';

const AT_ONCE = 4;

interface CrashedHome {
  path: string;
  /** The lines that the scene printed before it was killed. */
  acknowledged: string[];
}

/** Runs scenes, which a file plays by their name, in processes that the disk kills. */
export class CrashStage {
  private constructor(
    private readonly folder: string,
    private readonly program: string,
  ) {}

  static async build(scenes: URL): Promise<CrashStage> {
    const folder = await mkdtemp(join(tmpdir(), 'crash-'));
    const program = join(folder, 'scenes.cjs');
    await build({
      entryPoints: [fileURLToPath(scenes)],
      outfile: program,
      bundle: true,
      platform: 'node',
      format: 'cjs',
    });
    return new CrashStage(folder, program);
  }

  remove(): Promise<void> {
    return rm(this.folder, { recursive: true, force: true });
  }

  /**
   * Plays a scene on a fresh home again and again, each time killed one change of the disk later,
   * until it comes to its end. `check` sees every home as the next start of the app finds it.
   */
  async killAtEveryChange(
    scene: string,
    prepare: (home: string) => Promise<void>,
    check: (home: CrashedHome) => Promise<void>,
  ): Promise<number> {
    const play = async (lastChange: number): Promise<boolean> => {
      const path = await mkdtemp(join(this.folder, `${scene}-`));
      await mkdir(join(path, 'data'));
      await mkdir(join(path, 'user'));
      await prepare(path);
      const { output, wasKilled } = await this.run([scene, path, `${lastChange}`]);
      const acknowledged = output.split('\n').slice(0, -1);
      await check({ path, acknowledged }).catch((error: unknown) => {
        throw new Error(`Killed at change ${lastChange}`, { cause: error });
      });
      return wasKilled;
    };
    for (let first = 1; ; first += AT_ONCE) {
      const changes = Array.from({ length: AT_ONCE }, (_, index) => first + index);
      const kills = (await Promise.all(changes.map(play))).filter(Boolean).length;
      if (kills < AT_ONCE) return first + kills - 1;
    }
  }

  private run(scene: string[]): Promise<{ output: string; wasKilled: boolean }> {
    return new Promise((resolve, reject) => {
      execFile(process.execPath, [this.program, ...scene], (error, stdout) => {
        if (error && error.signal !== 'SIGKILL') reject(error);
        else resolve({ output: stdout, wasKilled: error !== null });
      });
    });
  }
}
