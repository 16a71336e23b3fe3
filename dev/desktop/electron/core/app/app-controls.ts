import { provideControl } from '../../../controls';
import { app } from './app';
import type { Relaunch } from './app';
import { setOffline } from '../connection';

export type AppState = {
  relaunches: Relaunch[];
  loginItem: { openAtLogin: boolean };
  claimedSchemes: string[];
  badge: number;
};

declare module '../../../controls' {
  interface Controls {
    /** A second launch of the app, with the arguments it was given. */
    secondLaunch(argv: string[]): void;
    /** The system (macOS) hands over a link. */
    openUrl(url: string): void;
    /** The person picks the app in the dock (macOS). */
    activateApp(): void;
    /** A helper process of the browser ends. */
    endChildProcess(details: Partial<Electron.Details>): void;
    /** What the app asked for: launches to follow this one, the login item, claimed schemes. */
    appState(): AppState;
    /** Answers the claim and the release of a scheme from now on. */
    refuseSchemeClaims(refuse: boolean): void;
    /** Another app becomes the handler of a scheme. */
    giveSchemeAway(scheme: string): void;
    failLoginItem(fail: boolean): void;
    /** Cuts every page and request off the network, or joins them again. */
    setOffline(offline: boolean): Promise<void>;
  }
}

provideControl('secondLaunch', (argv) => app.secondLaunch(argv));
provideControl('openUrl', (url) => app.openUrl(url));
provideControl('activateApp', () => app.activate());
provideControl('endChildProcess', (details) => {
  app.emit('child-process-gone', {}, { type: 'GPU', reason: 'crashed', exitCode: 1, ...details });
});
provideControl('refuseSchemeClaims', (refuse) => {
  app.claims.refusesClaims = refuse;
});
provideControl('giveSchemeAway', (scheme) => {
  app.claims.schemes.set(scheme, 'another');
});
provideControl('failLoginItem', (fail) => {
  app.claims.loginItemFails = fail;
});
provideControl('setOffline', setOffline);
provideControl('appState', () => ({
  relaunches: app.relaunches,
  loginItem: { openAtLogin: app.claims.loginItem().openAtLogin },
  claimedSchemes: app.claims.schemes.ours,
  badge: app.badgeCount,
}));
