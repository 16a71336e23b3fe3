import { BUILD_CONFIG } from '@common/build-config';
import type { ServicePerson } from '@common/service/me-json';
import type { FeedbackContext } from '@common/support/records';
import type { FeedbackType } from './feedback-types';

interface Feedback {
  type: FeedbackType;
  subject: string;
  message: string;
  context: FeedbackContext;
  /** The account's API endpoint. */
  site: string;
  person: ServicePerson | null;
  /** References of the uploaded screenshots. */
  files: string[];
}

const CHANNEL_LABELS: Partial<Record<string, string>> = { latest: 'production' };

const isYes = (value: unknown) => value === true || value === '1';
const isNo = (value: unknown) => value === false || value === '0';

export function userTypeOf(person: ServicePerson | null): string {
  if (!person) return '';
  if (isYes(person['site-owner'])) return 'Site Owner';
  if (isNo(person['in-owner-company'])) return 'Client User';
  const type = person['user-type'] ?? '';
  return `${type.trim()}${isYes(person.administrator) ? ' (Administrator)' : ''}`.trim();
}

function diagnosticLines({ context, site, person }: Feedback): string[] {
  const { version = 'unknown', channel = 'unknown', osName, osVersion, arch, apps } = context;
  const appsOn = [
    apps?.lumivane && 'Lumivane',
    apps?.timer && 'Timer',
    apps?.documentEditor && 'Document Editor',
  ];
  const userType = userTypeOf(person);
  return [
    `App: Lumivane Desktop ${version} (${CHANNEL_LABELS[channel] ?? channel})`,
    `OS: ${[osName, osVersion, arch].filter(Boolean).join(' ') || 'unknown'}`,
    `Apps on: ${appsOn.filter(Boolean).join(', ') || 'none'}`,
    ...(context.managed ? ['Install: Enterprise (managed, no auto-update)'] : []),
    ...(URL.canParse(site) ? [`Site: ${new URL(site).origin}`] : []),
    ...(userType ? [`User Type: ${userType}`] : []),
  ];
}

function buildLine({ version, runtimeVersion, osName, arch }: FeedbackContext): string {
  const runtime = `${BUILD_CONFIG.runtimeName} ${runtimeVersion ?? 'unknown'}`;
  return `App/Desktop ${version ?? '0.0.0'}; ${runtime}; ${osName ?? 'unknown'} ${arch ?? ''}`.trim();
}

/** The request that the site's feedback address takes. */
export function feedbackPayload(feedback: Feedback) {
  const { type, subject, message, context, files } = feedback;
  const lines = [
    message.trim(),
    '',
    `Sent from Lumivane Desktop V${context.version ?? 'unknown'}`,
    '',
    '---',
    '',
    ...diagnosticLines(feedback),
    '',
  ];
  return {
    feedback: {
      source: 'Lumivane Desktop App',
      type,
      summary: `Lumivane Desktop App: ${subject.trim()}`,
      message: lines.join('\n'),
      sendACopy: false,
      fileurl: '',
      buildInfo: buildLine(context),
      pendingFileAttachments: files,
      updateFiles: true,
      attachments: '',
      removeOtherFiles: true,
    },
  };
}
