// Shows nothing: it only loads what the pages that take its place need first.
import { loadRichEditor } from '@shared/markdown-editor/load-rich-editor';
import '@shared/page/start-window-page';
import '@shared/styles/base.css';

// The notepad appears with its text in it.
void loadRichEditor();
