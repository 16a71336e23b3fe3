import { markPlatform } from '@shared/page/mark-platform';
import { prepareSettingsPage } from '@shared/page/prepare-settings-page';
import '@shared/styles/base.css';
import UpdateWindow from './UpdateWindow.vue';

void markPlatform();
const app = await prepareSettingsPage(UpdateWindow);
app.mount('#app');
