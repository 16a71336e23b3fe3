import { segmentPattern } from './address';

/** A path or fragment that holds one of these words belongs to a sign-in, on any site. */
export const SIGN_IN_SURFACE = segmentPattern([
  'launchpad',
  'samlauth',
  'saml',
  'sso',
  'oauth',
  'auth',
  'login',
  'signin',
  'signup',
  'challenge',
  'captcha',
  'verify',
  'mfa',
  '2fa',
]);
