/** One kind of project: its lists, and the words that its tasks are made of. */
interface WorkKind {
  description: string;
  lists: { name: string; actions: string[]; things: string[] }[];
}

export const WORK_KINDS = {
  website: {
    description: 'New pages that load quickly and that the client can change without us.',
    lists: [
      {
        name: 'Discovery',
        actions: ['Interview users about', 'Review analytics for', 'Map the journey through'],
        things: ['the booking flow', 'the home page', 'search', 'the help section', 'checkout'],
      },
      {
        name: 'Design',
        actions: ['Sketch', 'Draw the final layout of', 'Test a prototype of'],
        things: [
          'the product page',
          'the navigation',
          'the contact form',
          'the mobile menu',
          'the pricing table',
          'the newsletter sign-up',
        ],
      },
      {
        name: 'Build',
        actions: ['Build', 'Write tests for', 'Fix the spacing in', 'Speed up'],
        things: [
          'the login form',
          'the image gallery',
          'the account page',
          'the cookie notice',
          'the site search',
          'the footer',
        ],
      },
      {
        name: 'Launch',
        actions: ['Check', 'Sign off', 'Prepare'],
        things: ['redirects from the old site', 'the launch checklist', 'backups', 'page titles'],
      },
    ],
  },
  app: {
    description: 'An app for phones and tablets, released in small steps every few weeks.',
    lists: [
      {
        name: 'Backlog',
        actions: ['Estimate', 'Write a story for', 'Clarify open questions about'],
        things: [
          'offline mode',
          'push messages',
          'the barcode scanner',
          'dark mode',
          'shared lists',
        ],
      },
      {
        name: 'Current sprint',
        actions: ['Implement', 'Review the code of', 'Write unit tests for', 'Fix a crash in'],
        things: [
          'the sync service',
          'photo upload',
          'the order history',
          'sign-in with a code',
          'the settings screen',
          'map view',
        ],
      },
      {
        name: 'Testing',
        actions: ['Test', 'Record a bug video for', 'Retest'],
        things: [
          'the update from version 2',
          'slow connections',
          'large text sizes',
          'older phones',
        ],
      },
    ],
  },
  campaign: {
    description: 'Texts, pictures and dates for one message, on every channel at the same time.',
    lists: [
      {
        name: 'Planning',
        actions: ['Agree the budget for', 'Write the brief for', 'Pick dates for'],
        things: ['the spring campaign', 'radio spots', 'the photo shoot', 'the customer event'],
      },
      {
        name: 'Content',
        actions: ['Write', 'Edit', 'Translate', 'Get approval for'],
        things: [
          'the landing page text',
          'three blog posts',
          'the customer story',
          'the email series',
          'captions for social media',
          'the press release',
        ],
      },
      {
        name: 'Results',
        actions: ['Collect numbers on', 'Present findings about', 'Compare costs of'],
        things: ['newsletter sign-ups', 'paid search', 'the referral offer', 'event attendance'],
      },
    ],
  },
  office: {
    description: 'Rooms, furniture and everything that has to be there when people walk in.',
    lists: [
      {
        name: 'To arrange',
        actions: ['Get quotes for', 'Order', 'Compare suppliers of', 'Book'],
        things: [
          'desks and chairs',
          'meeting room screens',
          'the moving company',
          'cleaning',
          'plants',
        ],
      },
      {
        name: 'Building',
        actions: ['Inspect', 'Repair', 'Plan the layout of', 'Label'],
        things: [
          'the reception',
          'the kitchen',
          'the server room',
          'the storage room',
          'bike parking',
        ],
      },
      {
        name: 'People',
        actions: ['Tell the team about', 'Update the handbook on', 'Collect wishes for'],
        things: ['the new seating plan', 'access cards', 'quiet rooms', 'home office days'],
      },
    ],
  },
  service: {
    description: 'Questions, small changes and a report at the end of each month.',
    lists: [
      {
        name: 'Requests',
        actions: ['Answer the question about', 'Look into', 'Call back about'],
        things: [
          'the March invoice',
          'missing reports',
          'user permissions',
          'the data export',
          'slow loading times',
          'the contract renewal',
        ],
      },
      {
        name: 'Monthly work',
        actions: ['Prepare', 'Send out', 'Discuss'],
        things: [
          'the status report',
          'the maintenance plan',
          'hours used so far',
          'next priorities',
        ],
      },
      {
        name: 'Improvements',
        actions: ['Suggest changes to', 'Document', 'Simplify'],
        things: ['the approval process', 'the hand-over', 'the weekly export', 'support hours'],
      },
    ],
  },
} satisfies Record<string, WorkKind>;

export type WorkKindName = keyof typeof WORK_KINDS;

/** [name, kind of work, position of the company] */
export type ProjectPlan = readonly [string, WorkKindName, number];

export const ACME_PROJECTS: ProjectPlan[] = [
  ['Harbour & Finch Website', 'website', 1],
  ['Clinic Booking App', 'app', 2],
  ['Spring Trail Campaign', 'campaign', 3],
  ['Office Move', 'office', 0],
  ['Kestrel Support Desk', 'service', 4],
  ['Tenant Portal', 'website', 5],
  ['Energy Dashboard', 'app', 6],
  ['Acme Website Refresh', 'website', 0],
  ['Harbour & Finch Support', 'service', 1],
  ['Patient Leaflets', 'campaign', 2],
  ['Bramble Online Shop', 'website', 3],
  ['Timetable Screens', 'app', 4],
  ['Maple Court Newsletter', 'campaign', 5],
  ['Solar Open Day', 'campaign', 6],
  ['Internal Training', 'office', 0],
  ['Hiring 2 Engineers', 'office', 0],
  ['Summer Catalogue', 'campaign', 3],
  ['Clinic Intranet', 'website', 2],
  ['Ticket Scanner', 'app', 4],
  ['Repairs Hotline', 'service', 5],
  ['Meter Reading App', 'app', 6],
  ['Gift Card Launch', 'campaign', 1],
  ['Restaurant Menus', 'campaign', 1],
  ['Privacy Review', 'service', 0],
  ['Design System', 'website', 0],
  ['Warehouse Stock App', 'app', 3],
  ['Station Signage', 'office', 4],
  ['Reception Refit', 'office', 2],
  ['Customer Interviews', 'service', 0],
  ['Bramble Support', 'service', 3],
  ['Energy Saving Week', 'campaign', 6],
  ['Quarterly Reports', 'service', 0],
  ['Partner Directory', 'website', 5],
  ['Loyalty Programme', 'app', 1],
];

export const BETA_PROJECTS: ProjectPlan[] = [
  ['Fjordview Lobby', 'office', 1],
  ['School Library Extension', 'office', 2],
  ['Beta Works Website', 'website', 0],
  ['Guest App', 'app', 1],
  ['Open House Weekend', 'campaign', 0],
  ['Oakridge Maintenance', 'service', 2],
];
