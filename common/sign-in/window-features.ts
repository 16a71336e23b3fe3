const SIZE_AND_PLACE = new Set([
  'width',
  'height',
  'innerwidth',
  'innerheight',
  'left',
  'top',
  'screenx',
  'screeny',
]);

/** Whether a page's `window.open` asks for a window of its own rather than a tab. */
export function hasWindowFeatures(features: string | null | undefined): boolean {
  const pairs = (features ?? '').matchAll(/([^\s,=]+)(?:\s*=[\s=]*([^\s,=]*))?/g);
  return [...pairs].some(([, key = '', value = '']) => {
    const name = key.toLowerCase();
    return SIZE_AND_PLACE.has(name) || (name === 'popup' && isOn(value.toLowerCase()));
  });
}

function isOn(value: string): boolean {
  return ['', 'yes', 'true'].includes(value) || (/^[+-]?\d+$/.test(value) && Number(value) !== 0);
}
