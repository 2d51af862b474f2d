import { isAbortError } from '@shared/thrown-values';
import { errorMessageOf } from '../../model/compile-errors';
import type { Translate } from '../../model/translate';

const SELECTION_TEXTS = {
  skill_invalid: ['compile_selection_skill_invalid', '请选择一个 Skill 目录或 SKILL.md 文件'],
  sources_required: ['compile_selection_sources_required', '请至少选择一个编译来源'],
  directory_invalid: ['compile_selection_directory_invalid', '请选择目录，不能选择文件'],
  skill_missing: ['compile_selection_skill_missing', '未找到所选 Skill 或其直属 SKILL.md，请重新选择'],
  directory_missing: ['compile_selection_directory_missing', '所选目录已不存在，请重新选择'],
  resource_missing: ['compile_selection_resource_missing', '所选资源已不存在，请重新选择'],
  access_denied: ['compile_selection_access_denied', '当前账号无权读取所选资源，请选择其他资源'],
  skill_unreadable: ['compile_selection_skill_unreadable', '无法读取此 Skill 的 SKILL.md，请选择其他 Skill'],
  directory_unavailable: ['compile_selection_directory_unavailable', '所选位置不是可用目录，请重新选择'],
  target_not_writable: [
    'compile_target_no_write_permission',
    '此目录不可写，请选择具有写入权限的公共或个人 resources 目录',
  ],
  check_failed: ['compile_selection_check_failed', '无法确认所选资源，请重试'],
} as const;

const UPLOAD_TEXTS = {
  too_large: ['the_file_size_exceeds_256_mb_limit', '文件大小超过 256 MB 限制'],
  invalid_directory: ['compile_skill_upload_directory_invalid', '请选择一个完整的 Skill 目录'],
  invalid_target: ['compile_skill_upload_target_invalid', '请选择当前用户或 Agent 的 Skill 根目录'],
  install_unconfirmed: [
    'compile_skill_install_unconfirmed',
    'Skill 保存结果未确认或包含多个 Skill，请在选择器中重新选择',
  ],
  install_failed: ['compile_skill_install_failed', 'Skill 保存失败'],
} as const;

/** The message of an installation failure that has nothing more to say. */
const BARE_INSTALL_FAILURE = 'Compile Skill installation failed';

export type SelectionErrorCode = keyof typeof SELECTION_TEXTS;

export class CompileSelectionError extends Error {
  override readonly name = 'CompileSelectionError';

  constructor(
    readonly code: SelectionErrorCode,
    cause?: unknown,
  ) {
    super(code, { cause });
  }
}

/** Thrown by a data source's `uploadSkill`. */
export class CompileSkillUploadError extends Error {
  override readonly name = 'CompileSkillUploadError';

  constructor(
    readonly code: keyof typeof UPLOAD_TEXTS,
    cause?: unknown,
  ) {
    super(code, { cause });
  }
}

export function compileSelectionErrorText(error: unknown, t: Translate): string {
  const translated = ([key, text]: readonly [string, string]) => t(key, {}, text);
  if (error instanceof CompileSelectionError) return translated(SELECTION_TEXTS[error.code]);
  if (!(error instanceof CompileSkillUploadError)) return errorMessageOf(error) ?? '';
  const detail = error.code === 'install_failed' && errorMessageOf(error.cause);
  return detail && detail !== BARE_INSTALL_FAILURE ? detail : translated(UPLOAD_TEXTS[error.code]);
}

/** Gives a failure a message for the user. Aborts pass unchanged, since nobody shows them. */
export function withSelectionErrorText(error: unknown, t: Translate): unknown {
  return isAbortError(error) ? error : new Error(compileSelectionErrorText(error, t), { cause: error });
}
