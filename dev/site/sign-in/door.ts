import type { SiteReply } from '../routes';
import { document } from '../pages/document';
import { html, Markup, type Content } from '../pages/html';

const LOGO = new Markup(
  '<svg width="26" height="26" viewBox="0 0 32 32" aria-hidden="true"><rect width="32" height="32" ' +
    'rx="8" fill="currentColor"/><path d="M11 8v12a3 3 0 0 0 3 3h8" fill="none" stroke="#fff" ' +
    'stroke-width="4" stroke-linecap="round"/></svg>',
);

/** The page around every step of signing in. */
export function door(page: {
  title: string;
  heading: string;
  lead?: Content;
  content: Content;
  status?: number;
  headers?: SiteReply['headers'];
}): SiteReply {
  return document({
    title: `${page.title} - Lumivane`,
    status: page.status,
    headers: page.headers,
    body: html`<div class="door">
      <div class="door-form">
        <div>
          <span class="brand">${LOGO} Lumivane</span>
          <div>
            <h1>${page.heading}</h1>
            ${page.lead && html`<p class="soft">${page.lead}</p>`}
          </div>
          ${page.content}
        </div>
      </div>
      <aside class="door-side" aria-hidden="true">
        <p>Your projects, your team and the hours you put in, in one place.</p>
        <ul class="day-sketch">
          <li><span>Review wireframes</span><span>45m</span></li>
          <li class="now"><span>Write release notes</span><span>0:12:40</span></li>
          <li><span>Plan next week</span><span>15:30</span></li>
        </ul>
      </aside>
    </div>`,
  });
}

export function signInForm(form: {
  action: string;
  email?: string;
  problem?: string;
  /** Somebody who has an account here. */
  example?: string;
  /** Where somebody belongs who has signed in meanwhile. */
  continueAt?: string;
}): Markup {
  return html`<form
    method="post"
    action="${form.action}"
    ${form.continueAt && html`data-continue="${form.continueAt}"`}
  >
    ${form.problem && html`<p class="notice bad" role="alert">${form.problem}</p>`}
    <label class="field"
      >Email address
      <input
        class="input"
        type="email"
        name="email"
        value="${form.email}"
        autocomplete="username"
        required
        ${!form.email && html`autofocus`}
      />
    </label>
    <label class="field"
      >Password
      <input
        class="input"
        type="password"
        name="password"
        autocomplete="current-password"
        required
        ${form.email && html`autofocus`}
      />
    </label>
    <label class="check"
      ><input type="checkbox" id="rememberMe" name="rememberMe" value="true" /> Keep me signed
      in</label
    >
    <button class="button primary wide">Sign in</button>
    ${
      form.example &&
      html`<p class="notice">
        This is a site to try things on: <strong>${form.example}</strong> signs in with any
        password.
      </p>`
    }
  </form>`;
}
