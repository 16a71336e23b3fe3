import { expect, it } from 'vitest';

import { isPrivateBrowserTitle } from './private-titles';

const PAGE = 'My results - Example Clinic';

/** As the browsers write them on Windows and Linux, and on macOS. */
const PRIVATE_TITLES: Record<string, string[]> = {
  'Firefox, by its name': [
    `${PAGE} — Mozilla Firefox Private Browsing`,
    `${PAGE} — Mozilla Firefox Privater Modus`,
    `${PAGE} — Navigation privée de Mozilla Firefox`,
    `${PAGE} — Mozilla Firefox Navegación privada`,
    `${PAGE} — Navegação privada do Mozilla Firefox`,
    `${PAGE} — Mozilla Firefox Navigazione anonima`,
    `${PAGE} — Mozilla Firefox Privénavigatie`,
    `${PAGE} — Tryb prywatny Mozilla Firefox`,
    `${PAGE} — Privata retumo de Mozilla Firefox`,
    `${PAGE} — Mozilla Firefox Приватный просмотр`,
    `${PAGE} — Mozilla Firefox – პირადი ფანჯარა`,
    `${PAGE} — Mozilla Firefox プライベートブラウジング`,
    `${PAGE} — Mozilla Firefox 隐私浏览`,
    `${PAGE} — مرور ناشناس Mozilla Firefox`,
    `${PAGE} — Firefox Developer Edition Anonymní prohlížení`,
    `${PAGE} - Mozilla Firefox (Navegación privada)`,
    `${PAGE} - Mozilla Firefox (පෞද්ගලික ගවේෂණය)`,
    `${PAGE} — LibreWolf Private Browsing`,
    'Navigation privée de Mozilla Firefox',
  ],
  'Firefox on macOS': [
    `${PAGE} — Private Browsing`,
    `${PAGE} — (Private Browsing)`,
    `${PAGE} — Privater Modus`,
    `${PAGE} — Navigation privée`,
    `${PAGE} — Yksityinen selaus`,
    `${PAGE} — Súkromné prehliadanie`,
    `${PAGE} — Ιδιωτική περιήγηση`,
    `${PAGE} — مرور ناشناس`,
    `${PAGE} — 사생활 보호 모드`,
  ],
  'Chrome and its family': [
    `${PAGE} - Google Chrome (Incognito)`,
    `${PAGE} - Google Chrome (Inkognito)`,
    `${PAGE} - Google Chrome (Navigation privée)`,
    `${PAGE} - Google Chrome (Gizli)`,
    `${PAGE} - Google Chrome（无痕）`,
    `${PAGE} - Google Chrome (መደበቂያ)`,
    `${PAGE} - Google Chrome Beta (Incognito)`,
    `${PAGE} - Brave (Privado)`,
    `${PAGE} - Vivaldi (Privat)`,
    `${PAGE} (Incógnito)`,
    `${PAGE} (シークレット モード)`,
    `${PAGE} (無痕模式)`,
    `${PAGE} (Анонімний перегляд)`,
    `${PAGE} - Incognito`,
  ],
  Edge: [
    `${PAGE} - [InPrivate] - Microsoft\u200b Edge`,
    `${PAGE} and 2 more pages - [InPrivate] - Microsoft Edge`,
    `${PAGE} - InPrivate`,
    `${PAGE} - Microsoft\u200b Edge (InPrivate)`,
  ],
};

it.each(Object.entries(PRIVATE_TITLES))('knows private windows of %s', (_browser, titles) => {
  expect(titles.filter((title) => !isPrivateBrowserTitle(title))).toEqual([]);
});

it('leaves everybody else’s titles alone', () => {
  const usual = [
    `${PAGE} — Mozilla Firefox`,
    `${PAGE} — Firefox Developer Edition`,
    `${PAGE} - Google Chrome`,
    `${PAGE} - Google Chrome – Ada (Work)`,
    `${PAGE} - Personal - Microsoft\u200b Edge`,
    'Download Mozilla Firefox - Google Chrome',
    'Download Mozilla Firefox — Mozilla Firefox',
    'Navigation privée — Wikipédia — Mozilla Firefox',
    'Private browsing and how it works - Google Chrome',
    'Incognito (film) - Google Chrome',
    'Tickets - Opera House - Safari',
    'Roadmap (Private) - Lumivane',
    'Offer (private).docx - Word',
    'Mozilla Firefox',
    '',
    null,
  ];
  expect(usual.filter(isPrivateBrowserTitle)).toEqual([]);
});
