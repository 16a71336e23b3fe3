import { afterEach, expect, it, vi } from 'vitest';
import { developer } from './people';
import { recordedDocuments } from './recorded-documents';

afterEach(() => void vi.useRealTimers());

it.each(['03:00', '10:30', '15:00', '21:40'])('has work in the hour before %s', (time) => {
  vi.useFakeTimers({ now: new Date(`2027-03-10T${time}`) });
  const last = recordedDocuments(developer, 'account-1', 0).at(-1);
  expect(Date.now() - (last?.ts ?? 0)).toBeLessThan(3_600_000);
});
