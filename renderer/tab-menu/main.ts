import { startOverlay } from '@shared/overlay/start-overlay';
import MenuOverlay from './MenuOverlay.vue';

void startOverlay(MenuOverlay);
