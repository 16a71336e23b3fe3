import { startClocks } from './clocks';
import { startCounts } from './counts';
import { startDeveloperPage } from './developer';
import { holdDrafts } from './drafts';
import { startFiles } from './files';
import { startMenu } from './menu';
import { startNavigation } from './navigation';
import { followNews } from './news';
import { startSignInForm } from './sign-in';
import { startTaskDragging } from './tasks';

startNavigation();
holdDrafts();
followNews();
startMenu();
startClocks();
startCounts();
startTaskDragging();
startFiles();
startDeveloperPage();
startSignInForm();

// The browser hands the answer to the desktop app and stays on this page.
document.addEventListener('submit', (event) => {
  const form = event.target;
  if (!(form instanceof HTMLFormElement) || !form.dataset.handover) return;
  const text = form.dataset.handover;
  setTimeout(() => form.replaceChildren(text), 400);
});
