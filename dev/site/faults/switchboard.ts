import { matchesPath } from '../server/path-match';
import type { Fault, FaultRule } from './rules';

interface ActiveFault {
  id: number;
  fault: Fault;
}

interface Entry {
  id: number;
  rule: FaultRule;
  seen: number;
  held: (() => void)[];
}

interface Candidate {
  method: string;
  url: URL;
  body: Buffer;
}

/** The faults that are switched on, and the answers that they hold back. */
export class FaultSwitchboard {
  private entries: Entry[] = [];
  private nextId = 1;

  add(rule: FaultRule): number {
    const id = this.nextId++;
    this.entries.push({ id, rule, seen: 0, held: [] });
    return id;
  }

  /** The first fault that hits this request; counts the request for every rule it fits. */
  hit(request: Candidate): ActiveFault | undefined {
    let found: ActiveFault | undefined;
    for (const entry of this.entries) {
      if (!fits(entry.rule, request)) continue;
      entry.seen += 1;
      const { skip = 0, times = Infinity, fault } = entry.rule;
      if (!found && entry.seen > skip && entry.seen <= skip + times)
        found = { id: entry.id, fault };
    }
    return found;
  }

  /** Ends when the rule is released or removed. */
  untilReleased(id: number): Promise<void> {
    const entry = this.entries.find((one) => one.id === id);
    return entry ? new Promise((resolve) => entry.held.push(resolve)) : Promise.resolve();
  }

  /** Lets the held answers go; later requests are held again. */
  release(id: number): void {
    const entry = this.entries.find((one) => one.id === id);
    for (const letGo of entry?.held.splice(0) ?? []) letGo();
  }

  remove(id: number): void {
    this.release(id);
    this.entries = this.entries.filter((entry) => entry.id !== id);
  }

  rules(): FaultRule[] {
    return this.entries.map(({ rule }) => rule);
  }

  removeWhere(test: (rule: FaultRule) => boolean): void {
    for (const { id, rule } of this.entries) if (test(rule)) this.remove(id);
  }

  clear(): void {
    this.removeWhere(() => true);
  }
}

function fits(rule: FaultRule, { method, url, body }: Candidate): boolean {
  return (
    (rule.host === undefined || rule.host === url.hostname) &&
    (rule.method === undefined || rule.method === method) &&
    (rule.path === undefined || matchesPath(rule.path, url.pathname)) &&
    (rule.bodyHolds === undefined || body.includes(rule.bodyHolds)) &&
    Object.entries(rule.query ?? {}).every(([name, value]) => url.searchParams.get(name) === value)
  );
}
