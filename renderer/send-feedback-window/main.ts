import { startFramePage } from '@shared/page/start-frame-page';

void startFramePage('SendFeedback', 'Send Feedback', window.desktop.closeSendFeedback);
