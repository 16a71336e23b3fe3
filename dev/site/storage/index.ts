import type { SiteRoute } from '../routes';
import { downloadRoutes } from './downloads';
import { imageRoutes } from './images';
import { uploadRoutes } from './uploads';

export const routes: SiteRoute[] = [...uploadRoutes, ...downloadRoutes, ...imageRoutes];
