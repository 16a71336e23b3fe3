/** Names whose values say who somebody is, what they do, or open their account. */
const NAMES = new Set(
  `token accesstoken refreshtoken idtoken authtoken bearer apikey apitoken key secret clientsecret
  password passwd pwd pass passphrase auth authorization proxyauthorization cookie cookies setcookie
  session sessionid sid code authcode nonce signature sig credentials credential jwt csrf xsrf
  csrftoken xsrftoken headers email emailaddress username user login firstname lastname fullname phone
  avatar avatarurl title windowtitle name label description desc notes note body content text html
  markdown summary subject comment comments query search q value values payload events rawevents
  clipboard project`.split(/\s+/),
);

const ENDINGS = [
  'token',
  'secret',
  'password',
  'cookie',
  'cookies',
  'email',
  'title',
  'name',
  'description',
  'apikey',
  'auth',
  'authorization',
  'notes',
  'content',
  'text',
];

export function isSensitiveKey(key: unknown): boolean {
  if (typeof key !== 'string') return false;
  const name = key.toLowerCase().replace(/[-_\s]/g, '');
  return NAMES.has(name) || ENDINGS.some((ending) => name.endsWith(ending));
}
