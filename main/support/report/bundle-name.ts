import { tsToLocalDateStr } from '@common/time/local-day';

/** "lumivane-desktop-report-2027-02-03-0905.zip", in local time. */
export function defaultBundleName(date = new Date()): string {
  const two = (value: number) => String(value).padStart(2, '0');
  const day = tsToLocalDateStr(date.getTime());
  return `lumivane-desktop-report-${day}-${two(date.getHours())}${two(date.getMinutes())}.zip`;
}
