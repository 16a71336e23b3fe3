import { startOverlay } from '@shared/overlay/start-overlay';
import CommandPaletteOverlay from './CommandPaletteOverlay.vue';

void startOverlay(CommandPaletteOverlay);
