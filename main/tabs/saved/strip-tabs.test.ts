import type { TabToSave } from '@common/tabs/records';
import { expect, it } from 'vitest';
import { withRestorableAddresses } from './strip-tabs';

const site = 'https://acme.lumivane.example/';
const tab = (id: string, url: string, more: Partial<TabToSave> = {}): TabToSave => ({
  id,
  url,
  title: id,
  isHomeTab: false,
  projectColor: null,
  type: null,
  accountUuid: 'a',
  ...more,
});

it('saves Home at the site’s root and no outside address of an own tab', () => {
  const outside = 'https://sheets.example/1';
  const tabs = [
    tab('home', `${site}app/home`),
    tab('new-home', `${site}app/people`, { isHomeTab: true }),
    tab('own', `${site}app/tasks/1`),
    tab('relative', '/app/tasks/1'),
    tab('wandered', outside),
    tab('wandered-ownerless', outside, { accountUuid: null }),
    tab('external', outside, { type: 'external' }),
    tab('of-another-account', 'https://beta.lumivane.example/', { accountUuid: 'b' }),
  ];
  const dropped: string[] = [];
  const shown = { accountUuid: 'a', accountName: 'Acme', initialUrl: site, homeTitle: 'Earlier' };
  const kept = withRestorableAddresses(tabs, shown, ({ id }) => dropped.push(id));
  expect(dropped).toEqual(['wandered', 'wandered-ownerless']);
  expect(kept.slice(0, 2).map(({ title }) => title)).toEqual(['home', 'Earlier']);
  expect(kept.map(({ url }) => url)).toEqual([
    site,
    site,
    `${site}app/tasks/1`,
    '/app/tasks/1',
    '',
    '',
    outside,
    'https://beta.lumivane.example/',
  ]);
});
