import { expect, it } from 'vitest';
import { popupSizeFromFeatures } from './popup-size';

it.each([
  ['', [520, 640]],
  ['popup', [520, 640]],
  ['width=2000,height=100', [1600, 320]],
  [' Width = 700.6 , height=tall', [701, 640]],
  ['height=1500', [520, 1040]],
])('a window that asks for "%s" is %j large', (features, size) => {
  const { width, height } = popupSizeFromFeatures(features, { width: 1920, height: 1040 });
  expect([width, height]).toEqual(size);
});
