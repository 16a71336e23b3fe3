import { expect, it } from 'vitest';
import { secondsOf } from './timer-form';

it.each([
  [['1', '30', ''], 5400],
  [['1', '90', '75'], 9075],
  [['0,25', '', ''], 900],
  [['abc', ' 2 h', '5e3'], 125],
  [['-5', '10', ''], 0],
  [['２', '３０', ''], 9000],
  [['1½', '', ''], 3600],
  [['2h', '30', '10'], 9010],
  // Of 2:30:10, the minutes and seconds still stand there.
  [['1:45', '30', '10'], 6300],
  [['1,5', '30', '10'], 5400],
  [['1h45', '30', '10'], 6300],
  [['90m', '30', '10'], 5400],
  [['01:45:20', '30', '10'], 6320],
  [['0:00', '30', '10'], 0],
])('reads %j as %i seconds', ([hours = '', minutes = '', seconds = ''], total) => {
  expect(secondsOf({ hours, minutes, seconds })).toBe(total);
});
