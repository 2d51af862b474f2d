import { FileViewer } from '@agent-ui/file-viewer/file-viewer';
import type { ViewerSource } from '@agent-ui/file-viewer/viewer-source';
import { versionDiffAdapters } from '@agent-ui/file-viewer/viewers/diff/diff-adapter';
import { versionDiffStyles } from '@agent-ui/file-viewer/viewers/diff/version-diff-styles';
import {
  asDeletedFileLines,
  buildVersionDiffText,
  stripCommitIds,
} from '@agent-ui/file-viewer/viewers/diff/version-diff-text';
import { useMemo } from 'react';
import { useLocale, useTranslate } from '../frame/text-contexts';
import { parseUnifiedDiffLines } from './parse-unified-diff-lines';
import type { VersionViewMode } from './use-output-version-history';

interface VersionDiffViewProps {
  diffText: string;
  viewMode: VersionViewMode;
  isDeletedFile: boolean;
}

/** Shows the server's diff of two versions, with a legend. */
export function VersionDiffView({ diffText, viewMode, isDeletedFile }: VersionDiffViewProps) {
  const { t } = useTranslate();
  const locale = useLocale();
  const source = useMemo<ViewerSource>(() => {
    const lines = stripCommitIds(parseUnifiedDiffLines(diffText));
    const text = buildVersionDiffText(isDeletedFile ? asDeletedFileLines(lines) : lines, viewMode);
    return {
      kind: 'file',
      file: new File([text], 'version.diff', { type: 'text/x-diff' }),
      fileType: 'diff',
    };
  }, [diffText, viewMode, isDeletedFile]);

  return (
    <div className={versionDiffStyles.root}>
      <div className={versionDiffStyles.viewer}>
        <FileViewer
          adapters={versionDiffAdapters}
          source={source}
          capabilities={false}
          toolbar={false}
          locale={locale}
        />
      </div>
      <div className={versionDiffStyles.legend}>
        <span className={versionDiffStyles.removedLegend}>{t('deleted_content', {}, '删除内容')}</span>
        <span className={versionDiffStyles.addedLegend}>{t('added_content', {}, '新增内容')}</span>
      </div>
    </div>
  );
}
