/**
 * Whether a press moves the window there: at these shares of the page's width and height. What is marked last counts, however little it shows and
 * whatever lies over it. Runs inside the page, so it may use nothing from outside its own body.
 */
export function dragsWindowAt(xShare: number, yShare: number): boolean {
  const x = xShare * innerWidth;
  const y = yShare * innerHeight;
  let drags = false;
  for (const element of document.querySelectorAll('*')) {
    const { left, top, right, bottom } = element.getBoundingClientRect();
    if (x < left || y < top || x >= right || y >= bottom) continue;
    const style = getComputedStyle(element);
    const region = style.getPropertyValue('-webkit-app-region');
    if (region !== 'none' && style.visibility === 'visible') drags = region === 'drag';
  }
  return drags;
}
