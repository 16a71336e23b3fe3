import type { SiteReply } from '../../routes';
import { formFields } from '../document';
import { html } from '../html';
import { appPage } from './frame';
import { goBack, type Visit } from './visit';

const DATE_FORMATS = ['dd/mm/yyyy', 'mm/dd/yyyy', 'yyyy-mm-dd', 'dd.mm.yyyy'];
const TIME_FORMATS = [
  ['HH:MM', '24 hours'],
  ['hh:mm a', '12 hours'],
] as const;

export function settingsPage(visit: Visit): SiteReply {
  const { person, installation } = visit;
  const option = (value: string, name: string, chosen: string): ReturnType<typeof html> =>
    html`<option value="${value}" ${value === chosen && html`selected`}>${name}</option>`;
  return appPage(visit, {
    title: ['Settings'],
    place: 'Settings',
    crumbs: [{ name: 'Settings', path: '/app/settings' }],
    content: html`<h1>Settings</h1>
      <form class="form" method="post" action="/app/changes/settings" data-done="Saved">
        <div class="pair">
          <label class="field"
            >First name<input class="input" name="firstName" value="${person.firstName}" required
          /></label>
          <label class="field"
            >Last name<input class="input" name="lastName" value="${person.lastName}" required
          /></label>
        </div>
        <label class="field"
          >Job title<input class="input" name="jobTitle" value="${person.jobTitle}"
        /></label>
        <label class="field"
          >Date format<select class="input" name="dateFormat">
            ${DATE_FORMATS.map((format) => option(format, format, person.dateFormat))}
          </select></label
        >
        <label class="field"
          >Time format<select class="input" name="timeFormat">
            ${TIME_FORMATS.map(([format, name]) => option(format, name, person.timeFormat))}
          </select></label
        >
        <div><button class="button primary">Save</button></div>
      </form>
      <p class="soft small">
        Signed in to ${installation.host} as ${person.email}.
        <a href="/launchpad/logout">Sign out</a>
      </p>`,
  });
}

export function saveSettings(visit: Visit): SiteReply {
  const fields = formFields(visit.body);
  const { person } = visit;
  for (const name of ['firstName', 'lastName', 'jobTitle', 'dateFormat', 'timeFormat'] as const) {
    person[name] = fields.get(name) ?? person[name];
  }
  return goBack(visit);
}
