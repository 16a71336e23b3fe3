import { startOverlay } from '@shared/overlay/start-overlay';
import AccountMenuOverlay from './AccountMenuOverlay.vue';

void startOverlay(AccountMenuOverlay);
