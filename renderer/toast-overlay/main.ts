import { startOverlay } from '@shared/overlay/start-overlay';
import ToastOverlay from './ToastOverlay.vue';

void startOverlay(ToastOverlay);
