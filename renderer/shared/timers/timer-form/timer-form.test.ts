import { expect, it } from 'vitest';
import { secondsOf } from './timer-form';

it.each([
  [['1', '30', ''], 5400],
  [['1.5', '90', '75'], 10875],
  [['0,25', '', ''], 900],
  [['abc', ' 2 h', '5e3'], 125],
  [['-5', '10', ''], 0],
  [['２', '３０', ''], 9000],
  [['1½', '', ''], 3600],
  [['1:30', '', ''], 5400],
  [['90m', '', ''], 5400],
])('reads %j as %i seconds', ([hours = '', minutes = '', seconds = ''], total) => {
  expect(secondsOf({ hours, minutes, seconds })).toBe(total);
});
