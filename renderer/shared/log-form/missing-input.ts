/** What a log form still needs; empty when it is complete. */
export function missingInputHint(hasTarget: boolean, minutes: number): string {
  if (minutes > 0) return hasTarget ? '' : 'Pick a project to log time.';
  return hasTarget ? 'Enter a time to log.' : 'Pick a project and enter a time to log.';
}
