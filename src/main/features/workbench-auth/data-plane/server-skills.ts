import { textFor } from '@desktop-kit/services/interface-language';
import type { SkillInstallRequest, SkillInstallResult, SkillValidationResult } from '@shared/data-plane';
import { readSkillResult } from '@shared/import-result';
import { fieldsOf, textField } from '@shared/untyped-input';
import type { DataFetch } from './data-fetch';
import { readResult, requestServer, writeFailure } from './request-server';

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
  // A skill can be refused inside a response that looks like a success.
  const installed = response.ok && !response.message ? readSkillResult(response.result) : undefined;
  return installed
    ? { ok: true, installed }
    : { ...writeFailure(response, textFor('安装 Skill 失败', 'Failed to install the skill')), installed: [] };
}

function findings(list: unknown): string[] {
  if (!Array.isArray(list)) return [];
  return list.map(fieldsOf).flatMap((item) => textField(item, 'message') || textField(item, 'rule') || []);
}
