import { startClocks } from './clocks';
import { startCounts } from './counts';
import { startDeveloperPage } from './developer';
import { startFiles } from './files';
import { startNavigation } from './navigation';
import { startTaskDragging } from './tasks';

startNavigation();
startClocks();
startCounts();
startTaskDragging();
startFiles();
startDeveloperPage();

document.addEventListener('click', (event) => {
  const target = event.target instanceof Element ? event.target : null;
  const isMenuButton = target?.closest('[data-menu]');
  document.body.classList.toggle(
    'menu-open',
    Boolean(isMenuButton) && !document.body.classList.contains('menu-open'),
  );
});

// The browser hands the answer to the desktop app and stays on this page.
document.addEventListener('submit', (event) => {
  const form = event.target;
  if (!(form instanceof HTMLFormElement) || !form.dataset.handover) return;
  const text = form.dataset.handover;
  setTimeout(() => form.replaceChildren(text), 400);
});
