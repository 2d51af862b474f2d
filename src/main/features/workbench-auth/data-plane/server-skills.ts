import { NO_RESPONSE } from '@main/shared/server-result';
import type { SkillInstallRequest, SkillInstallResult, SkillValidationResult } from '@shared/data-plane';
import { fieldsOf, textField } from '@shared/untyped-input';
import type { DataFetch } from './data-fetch';
import { readResult, requestServer } from './request-server';

export async function validateDataPlaneSkill(
  dataFetch: DataFetch,
  data: string,
): Promise<SkillValidationResult> {
  const failure = '校验 Skill 失败';
  const response = await requestServer(dataFetch, 'POST', '/api/v1/skills/validate', { data });
  const read = readResult(response, failure);
  const result = fieldsOf(read.ok && read.result);
  if (typeof result.valid !== 'boolean') {
    const error = read.ok ? `${failure}（HTTP ${response.status}）` : read.error;
    return { ok: false, valid: false, errors: [], warnings: [], error };
  }
  return {
    ok: true,
    valid: result.valid,
    errors: findings(result.errors),
    warnings: findings(result.warnings),
  };
}

export async function installDataPlaneSkill(
  dataFetch: DataFetch,
  { tempFileId, data = '', targetUri }: SkillInstallRequest,
): Promise<SkillInstallResult> {
  const response = await requestServer(dataFetch, 'POST', '/api/v1/skills', {
    ...(tempFileId ? { temp_file_id: tempFileId } : { data }),
    ...(targetUri && { target_uri: targetUri }),
    wait: false,
  });
  if (!response.ok) {
    return {
      ok: false,
      installed: [],
      error: response.message || `安装 Skill 失败（HTTP ${response.status}）`,
      ...(response.status === NO_RESPONSE && { isUnanswered: true }),
    };
  }
  const { result } = fieldsOf(response.document);
  const { installed } = fieldsOf(result);
  const items: unknown[] = Array.isArray(installed) ? installed : result ? [result] : [];
  if (items.length === 0) return { ok: false, installed: [], error: '服务端未确认安装 Skill' };
  return {
    ok: true,
    installed: items.map(fieldsOf).map((item) => ({
      rootUri: textField(item, 'root_uri') || textField(item, 'uri'),
      taskId: textField(item, 'task_id'),
    })),
  };
}

function findings(list: unknown): string[] {
  if (!Array.isArray(list)) return [];
  return list.map(fieldsOf).flatMap((item) => textField(item, 'message') || textField(item, 'rule') || []);
}
