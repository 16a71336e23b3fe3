import { isRecord } from '@common/values/is-record';
import type { SocketLogEntry } from '@common/timers/records';
import type { ServiceId } from '@common/service/ids';
import { computed, ref } from 'vue';

const MAX_ENTRIES = 100;

/** What the socket said and heard lately. */
export function createMessageLog() {
  const messages = ref<SocketLogEntry[]>([]);

  return {
    messages,
    formattedMessages: computed(() =>
      messages.value
        .map(({ timestamp, type, data }) => `[${timestamp}] ${type}:\n${String(data)}\n`)
        .join('\n---\n\n'),
    ),
    add(type: string, payload: unknown): void {
      const entry: SocketLogEntry = {
        timestamp: clockText(new Date()),
        type,
        data: typeof payload === 'object' ? JSON.stringify(payload, null, 2) : payload,
        userId: userIdOf(payload),
      };
      messages.value = [...messages.value, entry].slice(-MAX_ENTRIES);
    },
    clear(): void {
      messages.value = [];
    },
  };
}

/** The first text in the system's own form would take longer than all else that a page starts with. */
function clockText(time: Date): string {
  const parts = [time.getHours(), time.getMinutes(), time.getSeconds()];
  return parts.map((part) => String(part).padStart(2, '0')).join(':');
}

function userIdOf(payload: unknown): ServiceId | null {
  if (!isRecord(payload)) return null;
  const info = isRecord(payload.eventInfo) ? payload.eventInfo : {};
  const id = info.userId ?? payload.userId;
  return typeof id === 'number' || typeof id === 'string' ? id : null;
}
