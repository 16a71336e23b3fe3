import type { SettingsFields } from '@common/settings/records';

export function isProductionBuild(build: { isPackaged: boolean; channel: string }): boolean {
  return build.isPackaged && build.channel === 'latest';
}

/** A released app starts without developer tools, and needs no migration to get there. */
export function seedNewSettings(
  fields: Partial<SettingsFields>,
  isProduction: boolean,
): Partial<SettingsFields> {
  if (!isProduction) return fields;
  return { ...fields, enableDevTools: false, devToolsDefaultMigrated: true };
}
