import { SITE_HOSTS } from '../server/hosts';
import type { Installation } from '../world/records';
import { Table } from '../world/table';

type Identity = Pick<Installation, 'id' | 'host' | 'companyName' | 'code' | 'region' | 'color'>;

/** A site without any data. Ids start at the same numbers everywhere, so sites overlap. */
export function emptyInstallation(identity: Identity): Installation {
  return {
    ...identity,
    notificationServer: `https://${SITE_HOSTS.live[identity.region]}`,
    logoUrl: `https://${identity.host}/branding/logo.png`,
    ownerCompanyId: 1,
    settings: {
      canUploadFilesDirectly: true,
      trackingEnabled: false,
      aiEnabled: true,
      commentAssistantEnabled: true,
      clientUsersScope: '',
      runningTimers: 'one',
      eventLogDelaySeconds: 0,
      storageLeftBytes: 20 * 1024 ** 3,
      deletedTimeLogAnswer: 404,
      listForm: 'usual',
    },
    people: new Table(101),
    companies: new Table(1),
    teams: new Table(11),
    projects: new Table(1001),
    tasklists: new Table(2001),
    tasks: new Table(30001),
    comments: new Table(40001),
    tags: new Table(501),
    customFields: new Table(701),
    timers: new Table(801),
    timeLogs: new Table(60001),
    calendars: new Table(901),
    events: new Table(70001),
    daysOff: new Table(951),
    approvals: new Table(971),
    files: new Table(4001),
    notebooks: new Table(5001),
    feedback: new Table(1),
    inlineImages: new Table(1),
    readTimes: {},
  };
}
