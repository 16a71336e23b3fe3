import { expect, it } from 'vitest';
import { html } from './html';

it('escapes text and keeps markup', () => {
  const name = '<b>&\'"';
  const item = html`<i title="${name}">${name}</i>`;
  expect(html`<p>${[item, false, undefined, 3]}</p>`.text).toBe(
    '<p><i title="&lt;b&gt;&amp;&#39;&quot;">&lt;b&gt;&amp;&#39;&quot;</i>3</p>',
  );
});
