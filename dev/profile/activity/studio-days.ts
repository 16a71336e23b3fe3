import { developer, type WorkingDay } from './people';
import { shown } from './recorded-day';

const code = (file: string, folder: string) =>
  shown('Visual Studio Code', `${file} - ${folder} - Visual Studio Code`);
const chrome = (page: string) => shown('Google Chrome', `${page} - Google Chrome`);
const slack = (channel: string) => shown('Slack', `${channel} (Channel) - Northwind - Slack`);
const mail = (subject: string) => shown('Microsoft Outlook', `${subject} - Outlook`);

/** A morning of planning, then a booking form until the evening. */
const planning: WorkingDay = (day) =>
  day
    .at('08:41')
    .among(31, [
      [mail('Inbox'), 3],
      [slack('general'), 1],
    ])
    .use(shown('zoom.us', 'Zoom Meeting'), 47)
    .among(58, [
      [shown('Notion', 'Clinic Booking App – next release'), 5],
      [chrome('Clinic Booking App · Roadmap'), 3],
      [slack('team-clinic'), 1],
    ])
    .away(51)
    .among(124, [
      [code('booking-form.ts', 'clinic-booking'), 7],
      [code('booking-form.test.ts', 'clinic-booking'), 3],
      [shown('Terminal', '~/work/clinic-booking'), 2],
      [chrome('Date and time inputs | MDN Web Docs'), 1],
    ])
    .away(9)
    .among(83, [
      [code('booking-form.ts', 'clinic-booking'), 6],
      [shown('Figma', 'Clinic Booking App – forms – Figma'), 3],
      [slack('team-clinic'), 1],
    ])
    .stop();

/** A slow page is made quick, and a colleague's work is read. */
const repairs: WorkingDay = (day) =>
  day
    .at('09:12')
    .among(14, [[mail('Inbox'), 1]])
    .among(97, [
      [code('product-list.ts', 'webshop'), 6],
      [chrome('Bramble Online Shop – Performance'), 4],
      [shown('Terminal', '~/work/webshop'), 2],
    ])
    .use(shown('zoom.us', 'Zoom Meeting'), 26)
    .among(38, [
      [chrome('Review: photo upload by tokafor · Pull Request #517 · northwind/webshop'), 5],
      [slack('team-web'), 1],
    ])
    .away(64)
    .among(135, [
      [code('product-list.ts', 'webshop'), 5],
      [code('image-cache.ts', 'webshop'), 4],
      [chrome('Bramble Online Shop – Performance'), 2],
      [slack('team-web'), 1],
    ])
    .among(22, [
      [shown('Microsoft Excel', 'Hours December.xlsx - Excel'), 3],
      [mail('Loading times of the shop'), 2],
    ])
    .stop();

/** How one developer's days follow each other. */
export const studioDays: readonly WorkingDay[] = [developer, planning, repairs];
