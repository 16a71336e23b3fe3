import { messageOf } from '@common/errors/message-of';
import type { ServiceId } from '@common/service/ids';
import { overlapMs } from '@common/time-assistant/recorded-time';
import type { TimeRange } from '@common/time-assistant/records/activity';
import { isSurelyUnlogged } from '@common/time-logging/is-surely-unlogged';
import { isRecord } from '@common/values/is-record';
import { pageBridge } from '@shared/page/page-bridge';
import { pause } from '@shared/page/pause';
import { useLogger } from '@shared/page/useLogger';
import { unconfirmedLogText } from '@shared/timers/unconfirmed-log';
import { defineStore } from 'pinia';
import { ref, shallowReactive, shallowRef } from 'vue';
import type { DayContext } from '../store/day-edits';
import { isAboutSameTime, isConfirmed, isRecent, isSentLog, type SentLog } from './sent-log';

/** Raised with each change of `SentLog`: what another version kept is left out. */
const FORMAT = 1;
/** Of days that nobody opens again. */
const KEEP_MS = 30 * 86_400_000;
/** A disk that doesn't answer holds no log up. */
const DISK_LIMIT_MS = 1000;

type LogToSend = Omit<SentLog, 'sentAt' | 'minutes' | 'timeLogId'>;

/**
 * Time on its way to the service. It is on the disk before it is sent: however the app ends, the next
 * start knows which time may be logged already, and nobody logs that again unasked.
 */
export const useSentLogs = defineStore('sentLogs', () => {
  const sentLogs = shallowRef<readonly SentLog[]>([]);
  /** Counts up whenever the service may have time that the day doesn't show. */
  const surprises = ref(0);
  /** Their answers can still come. */
  const underWay = shallowReactive(new Set<SentLog>());
  const wasRead = read().catch((error: unknown) => {
    const data = { error: messageOf(error) };
    void useLogger().error('TimeAssistant', 'Failed to read the logs under way', data);
  });

  async function read(): Promise<void> {
    const kept = (await pageBridge().getKeptDraft?.('sentTimeLogs')) ?? null;
    const stored: unknown = kept && JSON.parse(kept);
    if (!isRecord(stored) || stored.format !== FORMAT || !Array.isArray(stored.logs)) return;
    const isKept = ({ sentAt }: SentLog): boolean => Date.now() - sentAt < KEEP_MS;
    sentLogs.value = [...stored.logs.filter(isSentLog).filter(isKept), ...sentLogs.value];
  }

  async function keep(logs: readonly SentLog[]): Promise<void> {
    sentLogs.value = logs;
    const text = logs.length ? JSON.stringify({ format: FORMAT, logs }) : null;
    await pageBridge().keepDraft?.('sentTimeLogs', text);
  }

  const forget = (settled: readonly SentLog[]): Promise<void> =>
    keep(sentLogs.value.filter((log) => !settled.includes(log)));

  function noteSurprise(): void {
    surprises.value += 1;
  }

  /** Has the disk know of a log that is about to be sent. */
  async function announce(log: LogToSend): Promise<SentLog> {
    const { taskId, projectId, minutes, date, startTime } = log.payload;
    const payload = { taskId, projectId, minutes, date, startTime };
    const sent: SentLog = { ...log, payload, minutes, sentAt: Date.now() };
    await wasRead;
    await Promise.race([keep([...sentLogs.value, sent]), pause(DISK_LIMIT_MS)]);
    return sent;
  }

  /** Sends a log that was announced, and remembers it until it is settled. */
  async function follow<Answer extends { timeLogId: ServiceId | null }>(
    sent: SentLog,
    send: () => Promise<Answer>,
  ): Promise<Answer> {
    underWay.add(sent);
    try {
      const answer = await send();
      sent.timeLogId = answer.timeLogId;
      void keep([...sentLogs.value]);
      return answer;
    } catch (error) {
      if (isSurelyUnlogged(error)) void forget([sent]);
      else noteSurprise();
      throw error;
    } finally {
      underWay.delete(sent);
    }
  }

  return {
    sentLogs,
    /** Those of earlier runs are there. */
    wasRead,
    surprises,
    noteSurprise,
    announce,
    follow,
    track: async <Answer extends { timeLogId: ServiceId | null }>(
      log: LogToSend,
      send: () => Promise<Answer>,
    ): Promise<Answer> => follow(await announce(log), send),
    forget,
    isUnderWay: (sent: SentLog): boolean => underWay.has(sent),
    /** What is known of an earlier log; empty once that is everything. */
    textOf(sent: SentLog | null): string {
      if (!sent || isConfirmed(sent) || !sentLogs.value.includes(sent)) return '';
      const isComing = underWay.has(sent);
      return isComing ? 'This time is being logged right now.' : unconfirmedLogText(sent);
    },
    /**
     * What may have been logged of the same time, without anybody having seen the answer. Of the same item also
     * what is logged: the day may not show it yet.
     */
    earlierLogOf: (log: Parameters<typeof isAboutSameTime>[1]): SentLog | null =>
      sentLogs.value.find(
        (sent) =>
          isAboutSameTime(sent, log) &&
          (!isConfirmed(sent) ||
            (sent.itemId !== null && sent.itemId === log.itemId && isRecent(sent))),
      ) ?? null,
    /** What may be logged right now: cut or joined meanwhile, it would be offered again. */
    logOnItsWay: (edited: TimeRange | null, day: DayContext | null): SentLog | null =>
      sentLogs.value.find(
        (sent) =>
          !isConfirmed(sent) &&
          isRecent(sent) &&
          sent.day.accountUuid === (day?.accountUuid ?? null) &&
          edited !== null &&
          overlapMs(sent.span, edited) > 0,
      ) ?? null,
  };
});
