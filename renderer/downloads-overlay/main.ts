import { startOverlay } from '@shared/overlay/start-overlay';
import DownloadsOverlay from './DownloadsOverlay.vue';

void startOverlay(DownloadsOverlay);
