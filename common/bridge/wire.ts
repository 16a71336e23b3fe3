import type { EventArgs, MessageArgs, RequestTypes } from './by-channel';
import type { Operation } from './operation';
import { pageGroups, pageOperations, pagePorts } from './page-bridge';
import { tabWindowOperations, tabWindowPorts } from './tab-window-bridge';

/*
 * The whole table as the main process sees it: by channel.
 */

const tables = [
  pageOperations,
  pageGroups.appPrompt,
  pageGroups.documentEditor,
  tabWindowOperations,
] as const;
const ports = [...pagePorts, ...tabWindowPorts] as const;

type OperationsOf<Table> = Table extends unknown ? Table[keyof Table] : never;
type AllOperations = Extract<OperationsOf<(typeof tables)[number]>, Operation>;
type AllPorts = (typeof ports)[number];

export type WireMessages = MessageArgs<AllOperations, AllPorts>;
export type WireRequests = RequestTypes<AllOperations>;
export type WireEvents = EventArgs<AllOperations, AllPorts>;

export type MessageChannel = keyof WireMessages;
export type RequestChannel = keyof WireRequests;
export type EventChannel = keyof WireEvents;

const operations: Operation[] = tables.flatMap((table) => Object.values<Operation>(table));

const channelsOf = (kind: Operation['kind']): string[] =>
  operations.filter((operation) => operation.kind === kind).map(({ channel }) => channel);

export const requestChannels: readonly string[] = channelsOf('request');
export const messageChannels: readonly string[] = [
  ...channelsOf('message'),
  ...ports.flatMap((port) => Object.keys(port.sends)),
];
