import { expect, it } from 'vitest';
import { placePeoplePanel } from './people-panel-place';

const PAGE = { width: 860, height: 750 };
const PANEL = { width: 320, height: 300 };

it.each([
  ['below its button', 40, 200, { left: 40, top: 236, room: 502 }],
  ['below, within the window', 700, 200, { left: 530, top: 236, room: 502 }],
  ['beside it where little room is below', 40, 510, { left: 76, top: 440, room: 256 }],
  ['on the other side at the right edge', 700, 510, { left: 372, top: 440, room: 256 }],
  ['within the window from its last line', 40, 720, { left: 76, top: 440, room: 256 }],
])('opens %s', (_, left, top, place) => {
  const button = { left, top, width: 28, right: left + 28, bottom: top + 28 };
  expect(placePeoplePanel(button, PANEL, PAGE)).toEqual(place);
});
