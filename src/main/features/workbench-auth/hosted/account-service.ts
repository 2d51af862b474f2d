import type { ActivityReportResult } from '@shared/connections';
import { mapWorkbenchAuthError, readHostedResult } from './hosted-result';
import type { WorkbenchSessionClient } from './workbench-session-client';

export interface LoginFailure {
  ok: false;
  errorCode: string;
  message: string;
  retryAfterSeconds?: number;
}

export type LoginOutcome =
  { kind: 'ok' } | { kind: 'error' | 'already-active' | 'csrf-invalid'; result: LoginFailure };

const DEFAULT_RETRY_AFTER_SECONDS = 60;

/** Expects a trimmed, lower-case e-mail address. Throws only on a network failure. */
export async function postLogin(
  client: WorkbenchSessionClient,
  partition: string,
  email: string,
  password: string,
): Promise<LoginOutcome> {
  const payload = { Email: email, Password: password };
  const response = await client.postAction(partition, `${client.authBase}/Login`, payload, true);
  if (response.status === 429) {
    await response.body?.cancel();
    const retryAfter = response.headers.get('retry-after') ?? '';
    const retryAfterSeconds = /^\d+$/.test(retryAfter) ? Number(retryAfter) : DEFAULT_RETRY_AFTER_SECONDS;
    const message = `操作过于频繁，请 ${retryAfterSeconds} 秒后重试`;
    return { kind: 'error', result: { ok: false, errorCode: 'TooManyRequests', message, retryAfterSeconds } };
  }

  const reply = await readHostedResult(response);
  const { ok, code, status } = reply;
  if (ok) {
    client.storeCsrf(partition, reply);
    await client.flushCookies(partition);
    return { kind: 'ok' };
  }
  const message = mapWorkbenchAuthError(code, status, reply.message);
  const result: LoginFailure = { ok: false, errorCode: code ?? `HTTP_${status}`, message };
  if (code === 'EmailAccountAlreadyActive') return { kind: 'already-active', result };
  if (code !== 'CsrfInvalid') return { kind: 'error', result };
  client.deleteCsrf(partition);
  return { kind: 'csrf-invalid', result };
}

/** The response is the same whether or not the address is registered. */
export async function postPasswordReset(
  client: WorkbenchSessionClient,
  partition: string,
  email: string,
): Promise<{ ok: boolean; message: string }> {
  try {
    const url = `${client.authBase}/RequestPasswordReset`;
    const reply = await readHostedResult(await client.postAction(partition, url, { Email: email }));
    if (reply.ok) return { ok: true, message: '重置申请已受理，如邮箱已注册将收到重置链接邮件' };
    if (reply.code === 'CsrfInvalid') {
      client.deleteCsrf(partition);
      await client.fetchEmailSession(partition);
    }
    return { ok: false, message: mapWorkbenchAuthError(reply.code, reply.status, reply.message) };
  } catch (error) {
    return { ok: false, message: `无法连接认证服务：${(error as Error).message}` };
  }
}

/** Reports user activity to keep the session alive. Never throws. */
export async function postReportSessionActivity(
  client: WorkbenchSessionClient,
  partition: string,
  logger: { warn(message: string): void },
  isRepeat = false,
): Promise<ActivityReportResult> {
  try {
    const url = `${client.authBase}/ReportSessionActivity`;
    const { ok, code, status } = await readHostedResult(await client.postAction(partition, url, {}));
    if (ok) return { ok };
    if (code === 'CsrfInvalid') {
      client.deleteCsrf(partition);
      const check = isRepeat ? null : await client.fetchEmailSession(partition);
      if (check?.info.authenticated) return postReportSessionActivity(client, partition, logger, true);
      return { ok: false, errorCode: check?.fetched ? 'SessionInvalid' : 'CsrfInvalid' };
    }
    if (code === 'SessionInvalid' || status === 401) return { ok: false, errorCode: 'SessionInvalid' };
    const errorCode = code ?? `HTTP_${status}`;
    logger.warn(`ReportSessionActivity failed (${partition}): status=${status}, errorCode=${code ?? 'none'}`);
    return { ok: false, errorCode };
  } catch (error) {
    logger.warn(`ReportSessionActivity request failed (${partition}): ${(error as Error).message}`);
    return { ok: false };
  }
}

/** The response is ignored, since the cookies are cleared anyway. */
export async function postLogout(
  client: WorkbenchSessionClient,
  partition: string,
  logger: { warn(message: string): void },
): Promise<void> {
  try {
    const response = await client.postAction(partition, `${client.authBase}/Logout`, {});
    await response.body?.cancel();
  } catch (error) {
    logger.warn(`Logout request failed (${partition}): ${(error as Error).message}`);
  }
}
