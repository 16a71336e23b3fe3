import { isRecord } from '@common/values/is-record';
import { installationOrigin, type InstallationOrigin } from './addresses';

const ACCESS_TOKEN = /^[\x21-\x7e]{8,1024}$/;
const ID = /^[1-9][0-9]{0,15}$/;

export interface TokenAnswer {
  token: string;
  installation: InstallationOrigin & { id: string; apiEndPoint: string };
  user: { id: string };
}

type TokenRefusal = 'client-rejected' | 'code-rejected' | 'exchange-failed';

function fieldsOf(value: unknown): Record<string, unknown> | null {
  return isRecord(value) ? value : null;
}

function idOf(value: unknown): string | null {
  const text = typeof value === 'number' ? String(value) : value;
  return typeof text === 'string' && ID.test(text.trim()) ? text.trim() : null;
}

/** Reads the answer to the token request; an answer in part is none. */
export function validateTokenResponse(
  answer: unknown,
  options: { allowHttp: boolean },
): ({ ok: true } & TokenAnswer) | { ok: false; reason: 'bad-response' | 'bad-installation' } {
  const fields = fieldsOf(answer);
  const site = fieldsOf(fields?.installation);
  const token = fields?.access_token;
  const installationId = idOf(site?.id);
  const userId = idOf(fieldsOf(fields?.user)?.id);
  const isComplete = typeof token === 'string' && ACCESS_TOKEN.test(token);
  if (!isComplete || !site || !installationId || !userId) {
    return { ok: false, reason: 'bad-response' };
  }
  const origin = installationOrigin(site.url, options);
  const endPoint = site.apiEndPoint || site.url;
  const apiEndPoint = installationOrigin(endPoint, options)?.url;
  if (!origin || !apiEndPoint) return { ok: false, reason: 'bad-installation' };
  return {
    ok: true,
    token,
    installation: { ...origin, id: installationId, apiEndPoint },
    user: { id: userId },
  };
}

/** Why the service gave no token. Its answers differ in form, so their texts are searched too. */
export function classifyTokenFailure(status: number, answer: unknown): TokenRefusal {
  const fields = fieldsOf(answer) ?? {};
  const { errors, error_description: description, message } = fields;
  const error = typeof fields.error === 'string' ? fields.error.toLowerCase() : '';
  const texts = [error, description, message, fields.status, errors]
    .flat()
    .filter((text) => typeof text === 'string')
    .join(' ')
    .toLowerCase();
  const holdsAny = (...words: string[]): boolean => words.some((word) => texts.includes(word));

  if (['invalid_client', 'unauthorized_client'].includes(error) || holdsAny('client', 'secret')) {
    return 'client-rejected';
  }
  const isAboutCode =
    error === 'invalid_grant' ||
    holdsAny('expired', 'invalid token', 'authorization code', 'code_verifier', 'code_challenge') ||
    (status === 401 && texts.trim() === '');
  return isAboutCode ? 'code-rejected' : 'exchange-failed';
}
