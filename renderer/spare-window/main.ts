// Shows nothing: it only loads what the pages that take its place need first.
import '@shared/page/start-window-page';
import '@shared/styles/base.css';
