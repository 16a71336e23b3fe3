import type { SettingsFields } from '@common/settings/records';

/** A released app starts without developer tools, and needs no migration to get there. */
export function seedNewSettings(
  fields: Partial<SettingsFields>,
  isProduction: boolean,
): Partial<SettingsFields> {
  if (!isProduction) return fields;
  return { ...fields, enableDevTools: false, devToolsDefaultMigrated: true };
}
