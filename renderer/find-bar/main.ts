import { startOverlay } from '@shared/overlay/start-overlay';
import FindBarOverlay from './FindBarOverlay.vue';

void startOverlay(FindBarOverlay);
