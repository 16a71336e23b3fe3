import { connect } from './connect';

/**
 * Hands a link of the app's own scheme to the app behind an address of `runForPeople`, as the system
 * would. False = no app takes it.
 */
export async function openLink(address: string, link: string): Promise<boolean> {
  const { port, pathname } = new URL(address);
  const token = pathname.split('/')[1] ?? '';
  const connection = await connect({ port: Number(port), token }).catch(() => undefined);
  await connection?.plain().secondLaunch([link]);
  connection?.close();
  return connection !== undefined;
}
