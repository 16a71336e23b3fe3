import type { SiteReply } from '../../routes';
import { html, type Content, type Markup } from '../html';
import { icon } from '../look/icons';
import { appPage } from './frame';
import { outsideChangeCard } from './outside-changes';
import { card } from './parts';
import { troubleCard } from './service-troubles';
import type { Visit } from './visit';

/** [name of the action in the page's script, label] */
type Button = readonly [string, string];

const WINDOWS: Button[] = [
  ['blank-used', 'Blank window, used later'],
  ['blank-unused', 'Blank window, never used'],
  ['two-windows', 'Two windows in one click'],
  ['outside-window', 'Outside window'],
  ['idle-window', 'Idle page in a new window'],
];
const CONNECT: Button[] = [
  ['connect-popup', 'Connect in a pop-up'],
  ['blank-connect', 'Connect in a blank pop-up'],
  ['connect-here', 'Connect in this window'],
];
const NOTIFICATIONS: Button[] = [
  ['notification', 'Notification'],
  ['notification-avatar', 'With a sender’s picture'],
  ['notification-silent', 'Silent, with another tag'],
  ['notification-worker', 'From the service worker'],
  ['inbox-count', 'Inbox count'],
  ['notifications-count', 'Notifications count'],
  ['no-counts', 'Clear counts'],
];
const TROUBLE: Button[] = [
  ['hang', 'Hang for 20 seconds'],
  ['crash', 'Crash this page'],
];

function tools(
  buttons: Button[],
  links: [string, string, '_blank' | ''][] = [],
  others: Content = '',
): Markup {
  return html`<div class="tools inside">
    ${buttons.map(([name, label]) => html`<button class="button" data-try="${name}">${label}</button>`)}
    ${links.map(
      ([address, label, target]) =>
        html`<a class="button" href="${address}" data-load ${target && html`target="${target}"`}
          >${label}</a
        >`,
    )}
    ${others}
  </div>`;
}

/** Buttons for everything that a page of the service can ask of the program around it. */
export function developerPage(visit: Visit): SiteReply {
  const { installation, person, url } = visit;
  const connected = url.searchParams.get('connected');
  const task = installation.tasks.find(
    ({ status, assigneeIds }) => status === 'new' && assigneeIds.includes(person.id),
  );
  const file = installation.files.find((one) => one.status === 'active' && !one.isExternal);
  const editLink = `lumivane://document-editor/edit?host=${installation.host}&file=${file?.id}`;
  const olderEditButton = html`<button
    class="button"
    data-edit-file="${file?.id}"
    data-older-link="true"
  >
    Edit File, older link
  </button>`;
  return appPage(visit, {
    title: ['Developer'],
    place: 'Developer',
    crumbs: [{ name: 'Developer', path: '/app/developer' }],
    content: html`<div>
        <h1>Developer</h1>
        <p class="soft">Try what an integration or an extension of these pages can do.</p>
      </div>
      ${connected && html`<p class="notice">Connected to ${connected}.</p>`} ${troubleCard(visit)}
      ${outsideChangeCard()}
      ${card(
        'Links and windows',
        tools(
          WINDOWS,
          [
            ['/app/projects', 'This site, new window', '_blank'],
            ['https://www.partner.example/', 'Another site, new window', '_blank'],
            ['https://www.partner.example/', 'Another site, here', ''],
            ['mailto:hello@partner.example', 'Mail, new window', '_blank'],
            [editLink, 'Desktop app link', ''],
            ['/app/developer/strange', 'Page that writes false messages', '_blank'],
          ],
          olderEditButton,
        ),
      )}
      ${card(
        'Connect an integration',
        tools(CONNECT, [
          ['/synthesis/boards/oauth', 'Start from the site', ''],
          ['/projects/api/v3/reporting/oauth/reports', 'Connect reports', ''],
        ]),
      )}
      ${card('Notifications and counts', tools(NOTIFICATIONS))}
      ${card(
        'Downloads',
        tools(
          [],
          [
            ['/app/developer/files/report.pdf', 'Report', '_blank'],
            [
              '/app/developer/files/page.html?action=viewFile',
              'Page with a file’s address',
              '_blank',
            ],
            ['/app/developer/files/slow.bin', 'Slow, 40 MB', '_blank'],
            ['/app/developer/files/cut.bin', 'Cut after half', '_blank'],
            ['/app/developer/files/silent.zip', 'Never answers', '_blank'],
          ],
        ),
      )}
      ${card(
        'Drag and paste',
        html`<div class="inside stack" style="gap:12px">
          ${
            task &&
            html`<div>
              <span class="button" draggable="true" data-task="${task.id}"
                >${icon('tasks', 16)} <span class="name">${task.name}</span></span
              >
            </div>`
          }
          <div class="input" contenteditable="true" role="textbox" aria-label="Editable text">
            Paste or type here
          </div>
        </div>`,
      )}
      ${card('Trouble', tools(TROUBLE))}`,
  });
}

/** Writes lines that only the desktop app should write, to see that it doesn't believe them. */
export function strangePage(): SiteReply {
  const script = `
    console.log('__LV_NOTIFY__' + JSON.stringify({ title: 'False', body: 'Not from the app' }));
    console.log('__LV_BADGE_COUNT__:inbox:999');
    console.log('__LV_BADGE_COUNT__:notifications:-5');
    console.log('__LV_SURFACE_STALL__');
    console.log('__LV_PASTE_LINK__:' + '0'.repeat(32));
    try { Object.defineProperty(window, '__LV_INBOX_COUNT__', { value: '1e9' }); } catch {}
    window.postMessage({ name: 'lva:inbox-count-update', count: { toString: null } }, '*');`;
  return {
    headers: { 'Content-Type': 'text/html; charset=utf-8' },
    body: html`<!doctype html><meta charset="utf-8" /><title>Strange page</title>
      <link rel="stylesheet" href="/app/assets/site.css" />
      <div class="plain-page">
        <h1>Strange page</h1>
        <p class="soft">This page has written false lines to its console.</p>
      </div>`.text.concat(`<script>${script}</script>`),
  };
}
