const SERVICES = [
  ['zoom.us', 'Join Zoom'],
  ['meet.google.', 'Join Google Meet'],
  ['teams.microsoft.', 'Join Teams'],
  ['teams.live.', 'Join Teams'],
  ['webex', 'Join Webex'],
] as const;

/** What the link of a known service for meetings says. */
export const meetingLabel = (address: string): string | null =>
  SERVICES.find(([part]) => address.includes(part))?.[1] ?? null;

/** The address of a place that is one on the web. */
export function webAddress(location: string): string | null {
  const address = location.trim();
  return /^https?:\/\//i.test(address) ? address : null;
}
