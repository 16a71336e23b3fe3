import { randomBytes } from 'node:crypto';
import type { Person, Session, SignInCode } from './records';
import type { World } from './world';

const SESSION_DAYS = 30;
const CODE_MINUTES = 10;

/** Sessions behind cookies, and the codes and tokens that lead to one. */
export class SignIns {
  private readonly sessions = new Map<string, Session>();
  private readonly codes = new Map<string, SignInCode>();

  constructor(private readonly world: World) {}

  /** A fresh session. Central hosts keep sessions of their own, which sign nobody in on a site. */
  createSession(person: Person, host = this.world.installationOf(person).host): Session {
    const session: Session = {
      token: randomBytes(24).toString('hex'),
      host,
      installationId: person.installationId,
      personId: person.id,
      expiresAt: this.after(SESSION_DAYS * 24 * 60),
    };
    this.sessions.set(session.token, session);
    return session;
  }

  /** The session that a cookie's value stands for on this host. */
  sessionOf(token: string | undefined, host: string): Session | undefined {
    const session = token ? this.sessions.get(token) : undefined;
    return session?.host === host && this.isCurrent(session) ? session : undefined;
  }

  currentSessions(): Session[] {
    return [...this.sessions.values()].filter((session) => this.isCurrent(session));
  }

  takeUpSessions(sessions: readonly Session[]): void {
    for (const session of sessions) this.sessions.set(session.token, session);
  }

  endSession(token: string): void {
    this.sessions.delete(token);
  }

  /** Ends every session of one person, or of everybody. */
  endSessions(person?: Person): void {
    for (const [token, session] of this.sessions) {
      const isTheirs =
        session.personId === person?.id && session.installationId === person.installationId;
      if (!person || isTheirs) this.sessions.delete(token);
    }
  }

  issueCode(
    kind: SignInCode['kind'],
    person: Person,
    proof: Pick<SignInCode, 'clientId' | 'redirectUri' | 'codeChallenge'> = {},
  ): SignInCode {
    const code: SignInCode = {
      code: randomBytes(24).toString('base64url'),
      kind,
      installationId: person.installationId,
      personId: person.id,
      expiresAt: this.after(CODE_MINUTES),
      ...proof,
    };
    this.codes.set(code.code, code);
    return code;
  }

  /** Takes a one-time code out of circulation: the second try finds nothing. */
  redeemCode(kind: 'tokenauth' | 'authorization', code: string): SignInCode | undefined {
    const found = this.codes.get(code);
    if (found?.kind !== kind) return undefined;
    this.codes.delete(code);
    return this.isCurrent(found) ? found : undefined;
  }

  /** The person behind an access token, which may be used again until it expires. */
  personOfAccessToken(token: string): Person | undefined {
    return this.personOfToken('access-token', token);
  }

  /** What a live-update socket is opened with; a reconnect of the same socket sends it again. */
  issueSocketToken(person: Person): { token: string; timestamp: string } {
    const token = this.issueCode('socket', person).code;
    return { token, timestamp: String(this.world.now().getTime()) };
  }

  personOfSocketToken(token: string): Person | undefined {
    return this.personOfToken('socket', token);
  }

  clear(): void {
    this.sessions.clear();
    this.codes.clear();
  }

  private personOfToken(kind: SignInCode['kind'], token: string): Person | undefined {
    const found = this.codes.get(token);
    return found?.kind === kind && this.isCurrent(found) ? this.world.personOf(found) : undefined;
  }

  private after(minutes: number): string {
    return new Date(this.world.now().getTime() + minutes * 60_000).toISOString();
  }

  private isCurrent(item: { expiresAt: string }): boolean {
    return Date.parse(item.expiresAt) > this.world.now().getTime();
  }
}
