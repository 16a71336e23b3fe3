import { isLocalDay } from '@common/time/local-day';
import { fittingFields } from '@shared/page/fitting-fields';

/** Of a log form that was kept on the disk, what this one can take. */
export function keptLogFields<Form extends { date: string }>(
  form: Form,
  kept: unknown,
): Partial<Form> {
  const { date, ...fields } = fittingFields(form, kept);
  const isDay = date === '' || isLocalDay(date);
  return { ...fields, ...(isDay && { date }) } as Partial<Form>;
}
