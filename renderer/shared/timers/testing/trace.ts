/** Tells on the played clock what happens in a world, when `TRACE` is set. */
export function trace(what: string, data?: unknown): void {
  if (!process.env.TRACE) return;
  const time = new Date().toISOString().slice(11, -1);
  process.stdout.write(`${time} ${what} ${data === undefined ? '' : JSON.stringify(data)}\n`);
}
