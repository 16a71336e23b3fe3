import { isBlocked, isToLog, missingIn, type BulkLogRow } from './bulk-log-row';

interface BulkLogRun {
  isLogging: boolean;
  /** The service is still asked what speaks against the logs. */
  isChecking: boolean;
  /** A run has ended. */
  isFinished: boolean;
  done: number;
  total: number;
}

/** The one sentence that tells how the whole list stands. */
export function statusLine(rows: readonly BulkLogRow[], run: BulkLogRun): string {
  if (run.isLogging) {
    return run.isChecking
      ? 'Checking Lumivane for time already logged…'
      : `Logging ${Math.min(run.done + 1, run.total)} of ${run.total}…`;
  }
  const incomplete = count(rows, (row) => isToLog(row) && missingIn(row) !== '');
  if (incomplete > 0) {
    const timers = incomplete === 1 ? 'timer needs' : 'timers need';
    return `${incomplete} ${timers} fixing or unticking before anything is logged.`;
  }
  if (run.isFinished) return outcomeOf(rows);

  const pending = rows.filter(({ status }) => status === 'pending');
  const blocked = count(pending, isBlocked);
  if (blocked > 0) {
    const [timers, their] = blocked === 1 ? ['timer', 'its'] : ['timers', 'their'];
    return `${blocked} ${timers} can't be logged to ${their} task or project and will be skipped.`;
  }
  const repeated = count(pending, (row) => row.alreadyLogged !== null && !row.included);
  if (repeated === 0) return '';
  const [look, were] = repeated === 1 ? ['timer looks', 'was'] : ['timers look', 'were'];
  return `${repeated} ${look} already logged in Lumivane and ${were} left unticked.`;
}

function outcomeOf(rows: readonly BulkLogRow[]): string {
  const having = (wanted: BulkLogRow['status']) => count(rows, ({ status }) => status === wanted);
  const [failed, uncertain] = [having('failed'), having('uncertain')];
  const parts = [
    `${having('logged')} logged`,
    failed > 0 && `${failed} failed (kept with their time, so you can retry them)`,
    uncertain > 0 && `${uncertain} may have been logged (check Lumivane before logging them again)`,
  ];
  return `${parts.filter(Boolean).join(', ')}.`;
}

const count = (rows: readonly BulkLogRow[], isMeant: (row: BulkLogRow) => boolean): number =>
  rows.filter(isMeant).length;
