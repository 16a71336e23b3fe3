import type { FaultRule } from '../faults/rules';
import type { FaultSwitchboard } from '../faults/switchboard';
import type { LiveSocket } from '../live';
import { colleagueOf } from '../seed/main-person';
import { SPECIAL_CASES, type SpecialCase } from '../seed/special-cases';
import type {
  Installation,
  InstallationSettings,
  Person,
  Session,
  WorldChange,
} from '../world/records';
import { Table } from '../world/table';
import type { World } from '../world/world';
import type { ConnectionState, SiteConnection } from './connection';
import { sessionCookie } from './identity';
import type { LoggedRequest, RequestFilter, RequestLog } from './request-log';

/** Names of an installation's tables. */
export type TableName = {
  [Key in keyof Installation]: Installation[Key] extends { where: unknown } ? Key : never;
}[keyof Installation];

export type RowOf<Name extends TableName> =
  Installation[Name] extends Table<infer Row> ? Row : never;

interface ControlParts {
  world: World;
  log: RequestLog;
  faults: FaultSwitchboard;
  live: LiveSocket;
  connection: SiteConnection;
}

interface SignInResult {
  session: Session;
  /** The whole Set-Cookie header. */
  cookie: string;
}

/** What tests may do to the site, behind the app's back. Arguments and results are plain JSON. */
export function controlOperations({ world, log, faults, live, connection }: ControlParts) {
  const at = (host: string): Installation => {
    const installation = world.installationAt(host);
    if (!installation) throw new Error(`No site at ${host}`);
    return installation;
  };
  const personAt = ({ host, email }: { host: string; email: string }): Person => {
    const person = at(host).people.find((one) => one.email === email);
    if (!person) throw new Error(`Nobody at ${host} has the address ${email}`);
    return person;
  };
  const table = (host: string, name: TableName): Table<{ id: number }> => {
    const found = at(host)[name];
    // Rows differ by table; here only their id matters.
    if (found instanceof Table) return found as unknown as Table<{ id: number }>;
    throw new Error(`No table ${name}`);
  };

  return {
    /** Seeded records, nobody signed in, no faults, an empty request log. */
    async reset(): Promise<void> {
      await connection.change('open');
      faults.clear();
      live.refuseSignIns(false);
      live.disconnectAll();
      world.reset();
      log.clear();
    },

    requests: (filter: RequestFilter): LoggedRequest[] => log.find(filter),
    waitForRequests: (ask: { filter: RequestFilter; count: number; withinMs: number }) =>
      log.waitFor(ask.filter, ask.count, ask.withinMs),
    clearRequests: (): void => log.clear(),

    addFault: (rule: FaultRule): number => faults.add(rule),
    releaseFault: (id: number): void => faults.release(id),
    removeFault: (id: number): void => faults.remove(id),
    clearFaults: (): void => faults.clear(),

    changeConnection: (state: ConnectionState): Promise<void> => connection.change(state),
    changeSettings(change: { host: string; settings: Partial<InstallationSettings> }): void {
      Object.assign(at(change.host).settings, change.settings);
    },
    /** The update feed offers nothing newer; undefined = everything that there is. */
    setNewestRelease(version: string | undefined): void {
      world.newestRelease = version;
    },
    setClockOffset(offsetMs: number): void {
      world.clockOffsetMs = offsetMs;
    },
    /** Adds one of the large or odd data sets that the start leaves out. */
    addCase(ask: { host: string; name: SpecialCase }): void {
      SPECIAL_CASES[ask.name](world, at(ask.host));
    },

    signIn(ask: { host: string; email: string }): SignInResult {
      const session = world.signIns.createSession(personAt(ask));
      return { session, cookie: sessionCookie(session) };
    },
    /** What accounts of older versions hold in place of a cookie. */
    issueAccessToken: (ask: { host: string; email: string }): string =>
      world.signIns.issueCode('access-token', personAt(ask)).code,
    /** Ends the sessions of one person on all sites, or of everybody. */
    endSessions(ask: { email?: string }): void {
      if (ask.email === undefined) world.signIns.endSessions();
      else for (const person of world.peopleWithEmail(ask.email)) world.signIns.endSessions(person);
    },

    records: (ask: { host: string; table: TableName }): unknown[] =>
      table(ask.host, ask.table).all(),
    addRecord: (ask: { host: string; table: TableName; fields: object }): unknown =>
      table(ask.host, ask.table).add(ask.fields),
    /** Changes a record without telling anybody; no fields = it is gone. */
    changeRecord(ask: { host: string; table: TableName; id: number; fields?: object }): void {
      const rows = table(ask.host, ask.table);
      const row = rows.get(ask.id);
      if (!row) throw new Error(`No record ${ask.id} in ${ask.table}`);
      if (ask.fields) Object.assign(row, ask.fields);
      else rows.remove(ask.id);
    },

    /** A colleague's newer version of a file, whoever has locked it. */
    uploadVersion(ask: { host: string; fileId: number; text: string; email?: string }): number {
      const installation = at(ask.host);
      const file = installation.files.get(ask.fileId);
      if (!file) throw new Error(`No file ${ask.fileId} at ${ask.host}`);
      const { host, email } = ask;
      const person = email ? personAt({ host, email }) : colleagueOf(installation);
      const content = world.contents.add(Buffer.from(ask.text));
      return world.files.addVersion(installation, file, person, { content }).number;
    },

    /** Tells live sockets of a change that has not happened, or not again. */
    announce({ host, change }: { host: string; change: Omit<WorldChange, 'installation'> }): void {
      world.announce({ ...change, installation: at(host) });
    },
    /** Sends live sockets any payload, also one that makes no sense. */
    sendNotice: (ask: { host: string; payload: unknown }): void =>
      live.sendNotice(at(ask.host), ask.payload),
    socketIds: (host: string): string[] => live.socketIds(at(host)),
    refuseSockets: (refuses: boolean): void => live.refuseSignIns(refuses),
    disconnectSockets: (): void => live.disconnectAll(),
  };
}

export type ControlOperations = ReturnType<typeof controlOperations>;
