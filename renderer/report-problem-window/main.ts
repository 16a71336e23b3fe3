import { markPlatform } from '@shared/page/mark-platform';
import { prepareSettingsPage } from '@shared/page/prepare-settings-page';
import '@shared/styles/base.css';
import ReportProblemWindow from './ReportProblemWindow.vue';

void markPlatform();
const app = await prepareSettingsPage(ReportProblemWindow);
app.mount('#app');
