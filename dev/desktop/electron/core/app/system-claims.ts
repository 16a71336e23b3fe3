import { SchemeHolders } from './scheme-holders';

const anotherApp = 'Another App';

/** What the app claimed from the system: its schemes, its start at login. */
export class SystemClaims {
  refusesClaims = false;
  loginItemFails = false;
  readonly schemes = new SchemeHolders();
  #openAtLogin = false;

  claim(scheme: string): boolean {
    if (this.refusesClaims) return false;
    this.schemes.set(scheme, 'ours');
    return true;
  }

  /** Releasing a scheme does nothing on Linux. */
  release(scheme: string): boolean {
    if (process.platform === 'linux' || this.refusesClaims) return false;
    if (this.isOurs(scheme)) this.schemes.delete(scheme);
    return true;
  }

  isOurs(scheme: string): boolean {
    return this.schemes.get(scheme) === 'ours';
  }

  handlerOf(scheme: string, ownName: string): string {
    const holder = this.schemes.get(scheme);
    if (!holder) return '';
    return holder === 'ours' ? ownName : anotherApp;
  }

  loginItem(): Electron.LoginItemSettings {
    return {
      openAtLogin: this.#openAtLogin,
      wasOpenedAtLogin: false,
      status: this.#openAtLogin ? 'enabled' : 'not-registered',
      executableWillLaunchAtLogin: this.#openAtLogin,
      launchItems: [],
    };
  }

  setLoginItem({ openAtLogin }: Electron.Settings): void {
    if (this.loginItemFails) throw new Error('The login item could not be changed');
    this.#openAtLogin = openAtLogin ?? false;
  }
}
