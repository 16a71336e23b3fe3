import { shown, type RecordedDay } from './recorded-day';

/** Days as people have them. Each takes a day's recording and tells it. */
export type WorkingDay = (day: RecordedDay) => RecordedDay;

const code = (file: string, folder = 'webshop') =>
  shown('Visual Studio Code', `${file} - ${folder} - Visual Studio Code`);
const chrome = (page: string) => shown('Google Chrome', `${page} - Google Chrome`);
const slack = (channel: string) => shown('Slack', `${channel} (Channel) - Northwind - Slack`);
const mail = (subject: string) => shown('Microsoft Outlook', `${subject} - Outlook`);
const excel = (book: string) => shown('Microsoft Excel', `${book} - Excel`);
const teams = (title: string) => shown('Microsoft Teams', `${title} | Microsoft Teams`);
const figma = (file: string) => shown('Figma', `${file} – Figma`);
const terminal = shown('Terminal', '~/work/webshop');

/** Two features, a stand-up, lunch, reviews; chat in between all day. */
export const developer: WorkingDay = (day) =>
  day
    .at('08:57')
    .among(9, [
      [mail('Inbox'), 2],
      [slack('general'), 2],
    ])
    .among(54, [
      [code('checkout.ts'), 6],
      [code('checkout.test.ts'), 3],
      [terminal, 2],
      [chrome('WEB-214 Checkout loses the voucher · Issues'), 1],
      [slack('team-web'), 1],
    ])
    .use(shown('zoom.us', 'Zoom Meeting'), 16)
    .among(75, [
      [code('checkout.ts'), 6],
      [terminal, 2],
      [chrome('WEB-214 Checkout loses the voucher · Issues'), 1],
      [chrome('javascript - Array.prototype.toSorted - Stack Overflow'), 1],
    ])
    .away(48)
    .among(40, [
      [chrome('Review: invoice export by mkeller · Pull Request #482 · northwind/webshop'), 5],
      [slack('team-web'), 1],
    ])
    .among(105, [
      [code('invoice.ts', 'billing'), 6],
      [code('invoice.test.ts', 'billing'), 3],
      [shown('Terminal', '~/work/billing'), 2],
      [slack('team-billing'), 1],
    ])
    .away(12)
    .among(50, [
      [code('invoice.ts', 'billing'), 6],
      [shown('Terminal', '~/work/billing'), 2],
      [mail('Inbox'), 1],
    ])
    .stop();

/** Long stretches in one file, a review with the client, music in between. */
export const designer: WorkingDay = (day) =>
  day
    .at('09:30')
    .among(110, [
      [figma('Harbour Hotel – Booking flow'), 9],
      [chrome('Hotel booking inspiration - Pinterest'), 1],
      [shown('Spotify', 'Spotify Premium'), 0.4],
    ])
    .use(chrome('Meet – Harbour Hotel review'), 35)
    .among(25, [
      [figma('Harbour Hotel – Booking flow'), 5],
      [shown('Notion', 'Harbour Hotel feedback'), 3],
    ])
    .away(55)
    .among(150, [
      [shown('Adobe Photoshop 2026', 'poster-final-3.psd @ 66,7% (RGB/8)'), 8],
      [shown('Adobe Illustrator 2026', 'logo.ai @ 150 %'), 3],
      [mail('RE: Poster for the summer festival'), 1],
    ])
    .stop();

/** Client after client in the same two apps, told apart only by their titles. */
export const accountant: WorkingDay = (day) =>
  day
    .at('08:00')
    .among(25, [[mail('Inbox'), 1]])
    .among(95, [
      [excel('Brandt GmbH 2025 closing.xlsx'), 6],
      [shown('DATEV', 'Brandt GmbH - Kanzlei-Rechnungswesen'), 5],
      [mail('Brandt GmbH: missing receipts'), 1],
    ])
    .away(14)
    .among(85, [
      [excel('Lindqvist AB payroll March.xlsx'), 6],
      [shown('DATEV', 'Lindqvist AB - Lohn und Gehalt'), 4],
    ])
    .away(42)
    .among(60, [
      [shown('Adobe Acrobat', 'Tax assessment 2024 Moreau.pdf - Adobe Acrobat'), 4],
      [shown('Microsoft Word', 'Objection Moreau.docx - Word'), 5],
    ])
    .use(shown('Phone Link', 'Call'), 7)
    .among(45, [
      [excel('Brandt GmbH 2025 closing.xlsx'), 6],
      [mail('Brandt GmbH: missing receipts'), 2],
    ])
    .stop();

/** One call after the other; notes and chat on the side. */
export const manager: WorkingDay = (day) =>
  day
    .at('09:00')
    .use(teams('Weekly leads | Meeting'), 58)
    .among(32, [
      [teams('1:1 Priya | Meeting'), 4],
      [shown('Notion', '1:1 notes'), 2],
    ])
    .among(20, [
      [mail('Inbox'), 3],
      [teams('Chat | Marco Ruiz'), 2],
    ])
    .among(55, [
      [teams('Budget 2027 | Meeting'), 5],
      [excel('Budget 2027 v4.xlsx'), 4],
    ])
    .away(62)
    .use(teams('Interview: backend engineer | Meeting'), 45)
    .among(12, [[shown('Notion', 'Interview scorecard'), 1]])
    .use(teams('Roadmap | Meeting'), 50)
    .among(38, [
      [mail('Inbox'), 5],
      [teams('Chat | Marco Ruiz'), 2],
    ])
    .stop();

/** On call from the evening until the morning. */
export const nightShift: WorkingDay = (day) =>
  day
    .at('21:30')
    .among(100, [
      [chrome('Production overview - Grafana'), 5],
      [shown('Terminal', '~/ops/runbooks'), 3],
      [slack('on-call'), 1],
    ])
    .use(shown('Terminal', '~/ops/restore'), 95)
    .away(35)
    .among(120, [
      [chrome('Production overview - Grafana'), 5],
      [shown('Notion', 'Incident 2026-114'), 4],
    ])
    .stop();

/** The lid is closed for the train, twice, without a word. */
export const commuter: WorkingDay = (day) =>
  day
    .at('07:10')
    .use(shown('Microsoft Word', 'Grant proposal.docx - Word'), 38)
    .asleep(27)
    .among(140, [
      [shown('Microsoft Word', 'Grant proposal.docx - Word'), 7],
      [chrome('Coastal erosion rates - Google Scholar'), 3],
    ])
    .asleep(190)
    .among(65, [
      [shown('Microsoft Word', 'Grant proposal.docx - Word'), 5],
      [excel('Grant budget.xlsx'), 4],
    ])
    .stop();

/** Dozens of short cases, a new one every few minutes. */
export const supporter: WorkingDay = (day) => {
  day.at('10:00');
  for (let ticket = 4101; ticket < 4131; ticket += 1) {
    day.among(7, [
      [chrome(`#${ticket} Can't sign in – Zendesk`), 5],
      [slack('support'), 1],
      [chrome('Admin: customers'), 2],
    ]);
  }
  return day.stop();
};

/** One document from the morning to the evening, with pauses. */
export const writer: WorkingDay = (day) =>
  day
    .at('06:45')
    .use(shown('Scrivener', 'The Lighthouse'), 130)
    .away(33)
    .use(shown('Scrivener', 'The Lighthouse'), 95)
    .away(80)
    .use(shown('Scrivener', 'The Lighthouse'), 110)
    .stop();

/** Awake through the hour in which the clock changes. */
export const earlyRiser: WorkingDay = (day) =>
  day
    .at('01:20')
    .among(100, [
      [code('telescope.py', 'observatory'), 5],
      [shown('Terminal', '~/observatory'), 2],
    ])
    .stop();

/** The assistant is asked all the time, while the work happens elsewhere. */
export const analyst: WorkingDay = (day) =>
  day
    .at('09:10')
    .among(120, [
      [excel('Churn Q3.xlsx'), 6],
      [shown('ChatGPT', 'ChatGPT'), 2],
      [shown('Microsoft PowerPoint', 'Churn review.pptx - PowerPoint'), 2],
    ])
    .away(50)
    .among(90, [
      [shown('Microsoft PowerPoint', 'Churn review.pptx - PowerPoint'), 6],
      [excel('Churn Q3.xlsx'), 2],
      [shown('ChatGPT', 'ChatGPT'), 1],
    ])
    .stop();

/** A quarter of an hour of work on a free day. */
export const dayOff: WorkingDay = (day) =>
  day
    .at('19:40')
    .among(3, [[mail('Inbox'), 1]])
    .at('21:15')
    .use(excel('Expenses.xlsx'), 14)
    .stop();

/** Sixteen hours without a calm minute: some 20,000 events. */
export const restless: WorkingDay = (day) => {
  day.at('07:00');
  for (let hour = 0; hour < 16; hour += 1) {
    const windows = Array.from({ length: 40 }, (_, index) => {
      const name = `${hour}-${index}`;
      return [
        [code(`module-${name}.ts`, `package-${hour % 5}`), 5],
        [chrome(`WEB-${hour * 40 + index} Ticket ${name}`), 2],
        [slack(`channel-${index % 7}`), 1],
        [shown('Terminal', `~/work/package-${hour % 5}`), 2],
      ] as const;
    });
    day.among(60, windows.flat(), 2700);
  }
  return day.stop();
};
