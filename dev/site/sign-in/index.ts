import type { SiteRoute } from '../routes';
import { centralRoutes } from './central';
import { companyRoutes } from './company';
import { consentRoutes } from './consent';
import { signUpRoutes } from './sign-up';
import { siteSignInRoutes } from './site';
import { tokenRoutes } from './token';

export const routes: SiteRoute[] = [
  ...centralRoutes,
  ...companyRoutes,
  ...consentRoutes,
  ...tokenRoutes,
  ...siteSignInRoutes,
  ...signUpRoutes,
];
