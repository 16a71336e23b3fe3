import { BUILD_CONFIG } from '../build-config';
import type { AccountChange, AccountRecord } from './records';

export function accountChangeOf({ uuid, account, branding }: AccountRecord): AccountChange {
  return {
    url: account.installation.url || BUILD_CONFIG.defaultSite,
    accountUuid: uuid,
    accountName: account.installation.name || 'Lumivane',
    brandingColor: branding?.theme?.color ?? null,
  };
}
