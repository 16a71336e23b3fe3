export { Desktop, launchDesktop, runToExit } from './desktop';
export type { LaunchOptions } from './options';
export { runForPeople } from './people';
