import type { SiteReply } from '../../routes';
import { html } from '../html';
import { appPage } from './frame';
import type { Visit } from './visit';

export function idlePage(visit: Visit): SiteReply {
  return appPage(visit, {
    title: ['Away'],
    place: '',
    content: html`<div>
        <h1>You’ve been away for a while</h1>
        <p class="soft">Everything is saved. Go on where you left off.</p>
      </div>
      <p><a class="button primary" href="/">Continue</a></p>`,
  });
}
