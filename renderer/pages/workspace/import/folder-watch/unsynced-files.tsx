import { countOf } from '@renderer/language/count-of';
import { pickText, textIn } from '@renderer/language/pick-text';
import type { FolderSyncRuleView, LeftOutReason, NameSample } from '@shared/folder-sync';
import type { InterfaceLanguage } from '@shared/preferences';

const REASONS: [reason: LeftOutReason, chinese: string, english: string][] = [
  ['size', '超过 20 MB', 'larger than 20 MB'],
  ['name', '名称不参与同步', 'excluded by name'],
  ['empty', '空文件', 'empty'],
  ['link', '链接', 'links'],
  ['unreadable', '无法读取', 'unreadable'],
];

export function countLeftOut({ leftOut }: FolderSyncRuleView): number {
  return REASONS.reduce((sum, [reason]) => sum + (leftOut[reason]?.count ?? 0), 0);
}

export function namesOf({ count, names }: NameSample, language: InterfaceLanguage): string {
  return names.join(pickText(language, '、', ', ')) + (count > names.length ? ' …' : '');
}

/** Names the files of a watched folder that aren't synced, and those that only the server still has. */
export function UnsyncedFiles({ rule, language }: { rule: FolderSyncRuleView; language: InterfaceLanguage }) {
  const text = textIn(language);
  const { leftOut, removedFiles } = rule;
  const leftOutCount = countLeftOut(rule);
  const reasons = REASONS.flatMap(([reason, chinese, english]) => {
    const sample = leftOut[reason];
    if (!sample) return [];
    const names = namesOf(sample, language);
    return text(`${sample.count} 项${chinese}（${names}）`, `${sample.count} ${english} (${names})`);
  });
  return (
    <>
      {leftOutCount > 0 && (
        <div>
          {text(`${leftOutCount} 项未同步：`, `${leftOutCount} left out: `)}
          {reasons.join(text('；', '; '))}
        </div>
      )}
      {leftOut.limit && (
        <div>{text('仅同步前 10,000 个文件，其余未同步', 'Only the first 10,000 files are synced')}</div>
      )}
      {removedFiles.count > 0 && (
        <div>
          {text(
            `${removedFiles.count} 个文件已在此目录中改名或删除，服务器上仍保留：`,
            `${countOf(removedFiles.count, 'file')} renamed or deleted here, but still on the server: `,
          )}
          {namesOf(removedFiles, language)}
        </div>
      )}
    </>
  );
}
