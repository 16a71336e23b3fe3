import type { SiteRoute } from '../routes';
import { appRoutes } from './app';
import { assetRoutes } from './assets';
import { outsideRoutes } from './outside';

export const routes: SiteRoute[] = [...assetRoutes, ...appRoutes, ...outsideRoutes];
