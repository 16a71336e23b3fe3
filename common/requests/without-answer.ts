/** With these something between the app and the service gives up waiting for its answer. */
const STATUSES = [408, 502, 504];

export const isWithoutAnswer = (status: number): boolean => STATUSES.includes(status);
