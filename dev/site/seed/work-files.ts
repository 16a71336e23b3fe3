import type { WorkKindName } from './work-catalogue';

/** The files that each kind of project collects, with what stands in them. */
export const WORK_FILES: Record<WorkKindName, [name: string, lines: string[]][]> = {
  website: [
    [
      'Content plan.docx',
      [
        'Every page has one owner and one date.',
        'Texts are due two weeks before the pages go online.',
        'Pictures: no stock photos of handshakes.',
      ],
    ],
    ['Sitemap.pdf', ['Home', 'Services', 'Prices', 'About us', 'Contact']],
    ['Home page, draft 2.png', ['#0e6b83', '#e6f4f1']],
    ['Redirects.csv', ['from | to', '/prices.html | /prices', '/team.html | /about']],
  ],
  app: [
    [
      'Release plan.xlsx',
      ['Version | Weeks | Testers', '1.0 | 6 | 12', '1.1 | 3 | 8', '1.2 | 4 | 8'],
    ],
    [
      'Test devices.md',
      [
        '- Small phone, two years old',
        '- Large phone, newest system',
        '- Tablet without a SIM card',
      ],
    ],
    ['Screens.pdf', ['Start', 'Sign in', 'List', 'Details', 'Settings']],
  ],
  campaign: [
    [
      'Campaign brief.docx',
      [
        'We want people to try it once.',
        'Tone: calm and friendly, no exclamation marks.',
        'Everything links to one page.',
      ],
    ],
    [
      'Media budget.xlsx',
      ['Channel | Cost | Clicks', 'Search | 4200 | 3150', 'Radio | 3800 | 0', 'Mail | 300 | 910'],
    ],
    ['Key visual.png', ['#b0421a', '#fdf1de']],
  ],
  office: [
    ['Floor plan.pdf', ['Ground floor', 'Reception, kitchen, two meeting rooms', 'Scale 1:100']],
    [
      'Quotes.xlsx',
      [
        'Company | Price | Delivery in days',
        'North Interiors | 8400 | 14',
        'Desk & Co | 7900 | 30',
      ],
    ],
  ],
  service: [
    [
      'Maintenance contract.pdf',
      [
        'Answers within one working day',
        '10 hours a month are included',
        'Notice period: 3 months',
      ],
    ],
    [
      'Report template.docx',
      ['What was done', 'What it took', 'What comes next', 'What we would like to change'],
    ],
  ],
};
