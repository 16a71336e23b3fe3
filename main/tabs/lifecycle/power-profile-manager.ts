import type { PowerProfile } from '@common/shell/records';
import type { Logger } from '@main/shared/logger';
import { powerMonitor } from 'electron';
import { EventEmitter } from 'node:events';

const PROFILES = {
  battery: {
    name: 'battery',
    idleCheckVisible: 15_000,
    idleCheckHidden: 60_000,
    backgroundThrottling: true,
  },
  ac: {
    name: 'ac',
    idleCheckVisible: 5_000,
    idleCheckHidden: 10_000,
    backgroundThrottling: false,
  },
} as const satisfies Record<PowerProfile['name'], PowerProfile>;

interface Events {
  'profile-changed': [profile: PowerProfile, previous: PowerProfile];
}

/** Says how sparing the app has to be, by where its power comes from. */
export class PowerProfileManager extends EventEmitter<Events> {
  profile: PowerProfile = powerMonitor.isOnBatteryPower() ? PROFILES.battery : PROFILES.ac;

  constructor(private readonly logger: Pick<Logger, 'log'>) {
    super();
    logger.log('INFO', 'PowerProfile', `Initial profile: ${this.profile.name}`);
    powerMonitor.on('on-battery', () => this.switchTo(PROFILES.battery));
    powerMonitor.on('on-ac', () => this.switchTo(PROFILES.ac));
  }

  get isOnBattery(): boolean {
    return this.profile === PROFILES.battery;
  }

  private switchTo(profile: PowerProfile): void {
    const previous = this.profile;
    if (profile === previous) return;
    this.profile = profile;
    const message = `Switched: ${previous.name} → ${profile.name}`;
    this.logger.log('INFO', 'PowerProfile', message);
    this.emit('profile-changed', profile, previous);
  }
}
