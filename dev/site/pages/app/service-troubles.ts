import { isTroubleName, setTrouble, troubleAt, TROUBLES } from '../../faults/troubles';
import type { SiteReply } from '../../routes';
import { formFields } from '../document';
import { html, type Markup } from '../html';
import { card } from './parts';
import { goBack, type Visit } from './visit';

/** Switches that make the service fail while somebody looks at the app. */
export function troubleCard({ faults, installation }: Visit): Markup {
  const current = troubleAt(faults, installation.host);
  const choices = [
    ['', 'Works'],
    ...Object.entries(TROUBLES).map(([name, [label]]) => [name, label]),
  ];
  return card(
    'The service',
    html`<form class="tools inside" method="post" action="/app/changes/trouble">
      ${choices.map(
        ([name = '', label]) =>
          html`<button
            class="button ${name === (current ?? '') && html`primary`}"
            name="trouble"
            value="${name}"
            aria-pressed="${String(name === (current ?? ''))}"
          >
            ${label}
          </button>`,
      )}
    </form>`,
  );
}

export function changeTrouble(visit: Visit): SiteReply {
  const name = formFields(visit.body).get('trouble') ?? '';
  setTrouble(visit.faults, visit.installation.host, isTroubleName(name) ? name : undefined);
  return goBack(visit);
}
