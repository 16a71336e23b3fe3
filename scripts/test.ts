import { startVitest } from 'vitest/node';
import { buildApp } from './build-app';

try {
  await buildApp();
} catch (error) {
  console.error('The build failed; mend what it names above and run the tests again.', error);
  console.log('0 passed, 1 failed');
  process.exit(1);
}

// The build leaves "production" behind, in which Vue keeps no events for tests.
process.env.NODE_ENV = 'test';
const vitest = await startVitest('test', process.argv.slice(2), { run: true, watch: false });
const cases = vitest.state.getTestModules().flatMap((module) => [...module.children.allTests()]);
const passed = cases.filter((test) => test.result().state === 'passed').length;
const failedCases = cases.filter((test) => test.result().state === 'failed').length;
// A file that does not load, or an error outside a test, has no failed case of its own.
const broken = vitest.state
  .getTestModules()
  .filter(
    (module) => module.state() === 'failed' && [...module.children.allTests('failed')].length === 0,
  );
const failed = failedCases + broken.length + vitest.state.getUnhandledErrors().length;
await vitest.close();
console.log(`${passed} passed, ${failed} failed`);
process.exit(failed > 0 || passed === 0 ? 1 : 0);
