import { prepareSettingsPage } from '@shared/page/prepare-settings-page';
import '@shared/styles/base.css';
import { followUploads } from './followed-uploads';
import UploadToast from './UploadToast.vue';
import './transparent.css';

followUploads();
const app = await prepareSettingsPage(UploadToast);
app.mount('#app');
