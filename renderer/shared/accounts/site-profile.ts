import { localisationOf } from '@common/accounts/localisation';
import type { AccountBranding, AccountLocalisation, AccountRecord } from '@common/accounts/records';
import { ME_PATH, personIn } from '@common/service/me-json';
import { apiClient } from '@shared/api/api-client';

/** The user's date and time formats. Rejects when the profile doesn't tell them. */
export async function getLocalisation(account: AccountRecord): Promise<AccountLocalisation> {
  const { response } = await apiClient.forAccount(account).get(ME_PATH, { fullprofile: 1 });
  const localisation = personIn(response)?.localization;
  if (!localisation?.dateFormat) throw new Error('The profile has no date format');
  return localisationOf(localisation);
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
