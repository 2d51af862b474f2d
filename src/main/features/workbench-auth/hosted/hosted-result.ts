import { textFor } from '@desktop-kit/services/interface-language';
import { readText } from '@desktop-kit/services/response-body';
import { raceWithTimeout } from '@main/shared/race-with-timeout';
import { noEnvelope } from '@main/shared/server-result';
import { INVALID_RESPONSE, readEnvelope } from '@shared/server-envelope';
import { type Fields, fieldsOf } from '@shared/untyped-input';
import type { Response } from 'undici';

/** A response from the account service or the member API. */
export interface HostedResult {
  ok: boolean;
  status: number;
  /** The service's own error. Absent for a gateway's error page. */
  code?: string;
  message?: string;
  result: Fields;
}

/** These responses are small. One that takes longer has stopped arriving. */
const BODY_LIMIT_MS = 15_000;

export async function readHostedResult(response: Response): Promise<HostedResult> {
  const { status } = response;
  const text = await readWithLimit(response);
  const { ok, code, message, result } = readEnvelope(status, text ?? '');
  if (ok && text === undefined) {
    const brokenOff = textFor(
      '服务器的响应中断，请检查网络后重试',
      "The server's response broke off. Check the network and try again",
    );
    return { ok: false, status, message: brokenOff, result: {} };
  }
  // A gateway's sign-in page arrives with status 200.
  if (code === INVALID_RESPONSE) return { ok: false, status, message: noEnvelope(), result: {} };
  return { ok, status, code, message, result: fieldsOf(result) };
}

/** Returns undefined for a body that breaks off. */
async function readWithLimit(response: Response): Promise<string | undefined> {
  let text: string | undefined;
  const reading = readText(response).then((whole) => {
    text = whole;
  });
  await raceWithTimeout(
    reading.catch(() => {}),
    BODY_LIMIT_MS,
  );
  return text;
}

const MESSAGES: Readonly<Record<string, string>> = {
  LoginFailed: '邮箱或密码不正确，请检查后重试',
  InvalidCredentials: '邮箱或密码不正确，请检查后重试',
  LoginTemporarilyLocked: '密码错误次数过多，账号已暂时锁定，请稍后再试',
  LoginAttemptsLimited: '操作过于频繁，请稍后再试',
  QuotaExceeded: '操作过于频繁，请稍后再试',
  CsrfInvalid: '安全校验已刷新，请重新点击登录',
  SessionInvalid: '登录会话已失效，请重新登录',
  PasswordMethodUnavailable: '当前账号暂不支持邮箱密码登录',
  AccountNotEligible: '当前账号暂不支持邮箱密码登录',
  EmailAccountAlreadyActive: '当前已有登录中的邮箱账号',
  InvalidParameter: '邮箱或密码格式有误，请检查后重试',
};

/** Maps an error to a message for the user. `fallback` is the service's own message. */
export function mapWorkbenchAuthError(code: string | undefined, status: number, fallback?: string): string {
  const message = code && Object.hasOwn(MESSAGES, code) ? MESSAGES[code] : undefined;
  if (message) return message;
  if (status === 401) return '邮箱或密码不正确，请检查后重试';
  if (status === 429) return '操作过于频繁，请稍后再试';
  return fallback || `登录失败（${code || status}）`;
}
