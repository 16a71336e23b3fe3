// Entry of every npm command. Uses only Node's own modules, since it also installs the others.
import { spawn } from 'node:child_process';
import process from 'node:process';
import { fileURLToPath } from 'node:url';
import { prepare, SetupError } from './prepare.mjs';

const commands = ['build', 'start', 'test', 'check', 'bench', 'gallery', 'package'];
const [command, ...rest] = process.argv.slice(2);

if (!commands.includes(command)) {
  console.error(`Say one of: ${commands.join(', ')}`);
  process.exit(1);
}

try {
  const environment = await prepare({ browser: ['test', 'bench', 'gallery'].includes(command) });
  // Set before the command starts, or a signal in that moment would leave it running.
  for (const signal of ['SIGINT', 'SIGTERM']) {
    process.on(signal, () => {
      // Windows tells the whole console of Ctrl+C, and a signal of ours would end the command at once.
      if (process.platform !== 'win32') child.kill(signal);
    });
  }
  const child = spawn(
    process.execPath,
    ['--import', 'tsx', fileURLToPath(new URL(`./${command}.ts`, import.meta.url)), ...rest],
    { stdio: 'inherit', env: { ...process.env, ...environment } },
  );
  child.on('exit', (code, signal) => process.exit(code ?? (signal ? 1 : 0)));
} catch (error) {
  console.error(error instanceof SetupError ? error.message : error);
  process.exit(1);
}
