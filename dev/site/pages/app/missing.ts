import type { SiteReply } from '../../routes';
import { html } from '../html';
import { appPage } from './frame';
import type { Visit } from './visit';

export function missingPage(visit: Visit, what: string): SiteReply {
  return appPage(visit, {
    title: ['Not found'],
    place: '',
    status: 404,
    content: html`<div>
        <h1>This ${what} isn’t here</h1>
        <p class="soft">It may have been deleted, or you may not have access to it.</p>
      </div>
      <p><a class="button" href="/">Go to Home</a></p>`,
  });
}
