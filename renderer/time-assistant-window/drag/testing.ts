import type { ApiReply, ApiRequest } from '@common/requests/records';
import { vi } from 'vitest';
import type { Timelog } from '../window/records';

/** For tests of what changes a day: the evening of 5 January 2027 has not come yet. */
export const dayStartTs = new Date(2027, 0, 5).getTime();
export const at = (hour: number, minute = 0): number => dayStartTs + (hour * 60 + minute) * 60_000;

/** An hour from nine. */
export const loggedHour = (more: Partial<Timelog> = {}): Timelog => ({
  id: 7,
  description: '',
  minutes: 60,
  startTime: at(9),
  endTime: at(10),
  duration: 3_600_000,
  isBillable: false,
  isInvoiced: false,
  project: null,
  task: null,
  tags: [],
  createdAt: null,
  updatedAt: null,
  ...more,
});

/** A write that may have arrived. */
export const NO_ANSWER: ApiReply = {
  status: 0,
  statusText: '',
  headers: {},
  body: '',
  error: 'No answer',
  maybeSaved: true,
};

export const service = vi.fn<(request: ApiRequest) => Promise<ApiReply>>();

/** What it was sent: "PATCH time/7.json", and the body. */
export const sent = () =>
  service.mock.calls.map(([{ method, url, body }]) => [
    `${method} ${url.split('/v3/')[1]}`,
    body?.kind === 'json' ? JSON.parse(body.text) : null,
  ]);
