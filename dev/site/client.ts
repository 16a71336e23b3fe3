import type { FaultRule } from './faults/rules';
import type { ControlOperations, RowOf, TableName } from './server/control';
import type { LoggedRequest, RequestFilter } from './server/request-log';

type Argument<Name extends keyof ControlOperations> = Parameters<ControlOperations[Name]>[0];
type Result<Name extends keyof ControlOperations> = Awaited<ReturnType<ControlOperations[Name]>>;

interface SwitchedFault {
  /** Lets the answers go that an `instead: 'hold'` keeps back. */
  release(): Promise<void>;
  remove(): Promise<void>;
}

export type SiteClient = ReturnType<typeof connectSite>;

/** The control path for tests: `connectSite(site.controlAddress)`. */
export function connectSite(controlAddress: string) {
  async function call<Name extends keyof ControlOperations>(
    name: Name,
    ...args: Argument<Name> extends undefined ? [] : [Argument<Name>]
  ): Promise<Result<Name>> {
    const response = await fetch(`${controlAddress}/${name}`, {
      method: 'POST',
      body: args.length ? JSON.stringify(args[0]) : undefined,
    });
    const answer = (await response.json()) as { result: Result<Name>; error?: string };
    if (answer.error) throw new Error(`${name}: ${answer.error}`);
    return answer.result;
  }

  return {
    reset: () => call('reset'),

    requests: (filter: RequestFilter = {}) => call('requests', filter),
    /** The fitting requests, once there are `count`; fails when they don't come in time. */
    async waitForRequests(
      filter: RequestFilter,
      { count = 1, withinMs = 30_000 } = {},
    ): Promise<LoggedRequest[]> {
      const found = await call('waitForRequests', { filter, count, withinMs });
      if (found.length >= count) return found;
      throw new Error(`${found.length} of ${count} requests came: ${JSON.stringify(filter)}`);
    },
    clearRequests: () => call('clearRequests'),

    async fault(rule: FaultRule): Promise<SwitchedFault> {
      const id = await call('addFault', rule);
      return { release: () => call('releaseFault', id), remove: () => call('removeFault', id) };
    },
    clearFaults: () => call('clearFaults'),

    /** Whether the site can be reached at all, and whether its certificate is the trusted one. */
    connection: (state: Argument<'changeConnection'>) => call('changeConnection', state),
    settings: (host: string, settings: Argument<'changeSettings'>['settings']) =>
      call('changeSettings', { host, settings }),
    /** Puts the service's clock ahead of this computer's, or behind it. */
    clockOffset: (milliseconds: number) => call('setClockOffset', milliseconds),
    /** What the update feed has come to, such as the running version: nothing newer is offered. */
    newestRelease: (version?: string) => call('setNewestRelease', version),
    addCase: (host: string, name: Argument<'addCase'>['name']) => call('addCase', { host, name }),

    signIn: (host: string, email: string) => call('signIn', { host, email }),
    accessToken: (host: string, email: string) => call('issueAccessToken', { host, email }),
    endSessions: (email?: string) => call('endSessions', { email }),

    /** All rows of a table, as they are stored. */
    records: <Name extends TableName>(host: string, table: Name) =>
      call('records', { host, table }) as Promise<RowOf<Name>[]>,
    addRecord: <Name extends TableName>(
      host: string,
      table: Name,
      fields: Omit<RowOf<Name>, 'id'> & { id?: number },
    ) => call('addRecord', { host, table, fields }) as Promise<RowOf<Name>>,
    changeRecord: <Name extends TableName>(
      host: string,
      table: Name,
      id: number,
      fields: Partial<RowOf<Name>>,
    ) => call('changeRecord', { host, table, id, fields }),
    removeRecord: (host: string, table: TableName, id: number) =>
      call('changeRecord', { host, table, id }),

    /** A newer version by a colleague, the usual one when nobody is named; answers its number. */
    uploadVersion: (host: string, fileId: number, text: string, email?: string) =>
      call('uploadVersion', { host, fileId, text, email }),

    announce: (host: string, change: Argument<'announce'>['change']) =>
      call('announce', { host, change }),

    /** The live-update socket. */
    live: {
      send: (host: string, payload: unknown) => call('sendNotice', { host, payload }),
      /** Ids of the sockets that are signed in on a site. */
      socketIds: (host: string) => call('socketIds', host),
      refuseSignIns: (refuses: boolean) => call('refuseSockets', refuses),
      disconnectAll: () => call('disconnectSockets'),
    },
  };
}
