import { EventEmitter } from 'node:events';
import { provideControl } from '../../controls';

type MediaAccess = ReturnType<Electron.SystemPreferences['getMediaAccessStatus']>;
type MediaType = Parameters<Electron.SystemPreferences['getMediaAccessStatus']>[0];

declare module '../../controls' {
  interface Controls {
    'preferences.setUserDefault': (key: string, value: string) => void;
    'preferences.setMediaAccess': (media: MediaType, access: MediaAccess) => void;
  }
}

const userDefaults = new Map<string, string>();
const mediaAccess = new Map<MediaType, MediaAccess>();

class SystemPreferences extends EventEmitter {
  /** The app reads texts only. */
  getUserDefault(key: string, type: 'string'): string {
    if (process.platform !== 'darwin') {
      throw new TypeError('systemPreferences.getUserDefault is not a function');
    }
    if (type !== 'string')
      throw new TypeError(`User defaults of type "${String(type)}" are unknown`);
    return userDefaults.get(key) ?? '';
  }

  getMediaAccessStatus(media: MediaType): MediaAccess {
    if (process.platform === 'linux') {
      throw new TypeError('systemPreferences.getMediaAccessStatus is not a function');
    }
    return mediaAccess.get(media) ?? 'granted';
  }
}

export const systemPreferences = new SystemPreferences();

provideControl('preferences.setUserDefault', (key, value) => {
  userDefaults.set(key, value);
});

provideControl('preferences.setMediaAccess', (media, access) => {
  mediaAccess.set(media, access);
});
