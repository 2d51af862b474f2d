/*
 * Reports why a manual repair was refused: the repair code throws an error carrying a code, and a
 * separate function turns that code into text for the user.
 */
import { translate } from '@workspace-ui/i18n/translate';

export type ConflictRepairCode = 'metadata-invalid' | 'record-mismatch' | 'body-unchanged' | 'time-invalid';

export class ConflictRepairError extends Error {
  override readonly name = 'ConflictRepairError';

  constructor(readonly code: ConflictRepairCode) {
    // The message is the bare code, which the tests match with toThrow.
    super(code);
  }
}

export function conflictRepairMessage(code: ConflictRepairCode): string {
  // There is no default case, so under strict null checks a new code without a text fails to
  // compile.
  switch (code) {
    case 'metadata-invalid':
      return translate(
        'file_browser_wiki_manual_conflict_metadata_invalid',
        '原冲突记录缺失或格式无效，请重新读取后再试。',
      );
    case 'record-mismatch':
      return translate(
        'file_browser_wiki_manual_conflict_record_mismatch',
        '所选冲突记录已变化，请重新打开对应冲突后再试。',
      );
    case 'body-unchanged':
      return translate(
        'file_browser_wiki_manual_conflict_body_unchanged',
        '尚未修改 Wiki 正文，不能将所选冲突标记为已修复。',
      );
    case 'time-invalid':
      return translate('file_browser_wiki_manual_conflict_time_invalid', '修复时间不能早于冲突发现时间。');
  }
}
