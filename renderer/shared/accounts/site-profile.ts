import { localisationOf } from '@common/accounts/localisation';
import type { AccountBranding, AccountLocalisation, AccountRecord } from '@common/accounts/records';
import { apiClient } from '@shared/api/api-client';

/** The user's date and time formats. */
export async function getLocalisation(account: AccountRecord): Promise<AccountLocalisation> {
  const { response } = await apiClient
    .forAccount(account)
    .get<{ person: { localization: AccountLocalisation } }>('/me.json', { fullprofile: 1 });
  if (!response) throw new Error('The profile is empty');
  return localisationOf(response.person.localization);
}

/** The site's logo and colour, or null when it has none or can't be asked. */
export async function getBranding(account: AccountRecord): Promise<AccountBranding | null> {
  try {
    const { response } = await apiClient
      .forAccount(account)
      .get<{ branding?: AccountBranding }>('/v/1/settings/branding.json');
    return response?.branding ?? null;
  } catch (error) {
    console.error('Failed to get branding:', error);
    return null;
  }
}
