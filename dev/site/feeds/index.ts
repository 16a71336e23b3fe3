import type { SiteRoute } from '../routes';
import { analyticsRoutes } from './analytics';
import { feedbackRoute } from './feedback';
import { updateFeedRoutes } from './update-feed';

export const routes: SiteRoute[] = [feedbackRoute, ...updateFeedRoutes, ...analyticsRoutes];
