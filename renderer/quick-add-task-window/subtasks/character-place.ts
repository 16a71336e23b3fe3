/** What decides where a field draws its text. */
const COPIED = [
  'font-family',
  'font-size',
  'font-weight',
  'font-style',
  'font-stretch',
  'font-variant',
  'font-feature-settings',
  'letter-spacing',
  'word-spacing',
  'text-transform',
  'text-indent',
  'text-align',
  'line-height',
  'direction',
  'padding',
  'border-width',
  'border-style',
];

/**
 * Where a character of a one-line field stands on the screen. A field doesn't tell, so a copy of it is
 * laid over it for the moment.
 */
export function characterPlace(field: HTMLInputElement, position: number): DOMRect {
  const copy = document.createElement('div');
  const look = getComputedStyle(field);
  for (const name of COPIED) copy.style.setProperty(name, look.getPropertyValue(name));
  const { left, top, width, height } = field.getBoundingClientRect();
  Object.assign(copy.style, {
    position: 'fixed',
    left: `${left}px`,
    top: `${top}px`,
    width: `${width}px`,
    height: `${height}px`,
    boxSizing: 'border-box',
    overflow: 'hidden',
    whiteSpace: 'pre',
    visibility: 'hidden',
  });
  // The sign without width gives also the end of the text a place.
  const text = new Text(`${field.value}\u200b`);
  copy.append(text);
  document.body.append(copy);
  copy.scrollLeft = field.scrollLeft;
  const range = document.createRange();
  range.setStart(text, Math.min(position, field.value.length));
  range.setEnd(text, Math.min(position, field.value.length) + 1);
  const place = range.getBoundingClientRect();
  copy.remove();
  return place;
}
