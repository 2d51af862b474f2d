/*
 * Picks one view for the selected version: its text, its changes, a note, or a loading or error
 * state. VersionViewer tests the conditions in a fixed order and the first match wins, so moving a
 * check changes what the user sees. VersionContentView is also the fallback when there is no diff
 * to draw. The list, the diff and the content each have their own status and retry in the history
 * model.
 */
import {
  MarkdownDocumentView,
  type MarkdownDocumentViewProps,
} from '@agent-ui/file-viewer/viewers/context-markdown/markdown-document-view';
import { markdownAsAddedDiff } from '@agent-ui/file-viewer/viewers/diff/version-diff-text';
import { useMemo } from 'react';
import { useTranslate } from '../frame/text-contexts';
import { VersionHistoryStateView } from '../widgets/version-history-state-view';
import type { OutputVersionModel } from './use-output-version-history';
import { VersionDiffView } from './version-diff-view';

/**
 * Content and view mode are left out because VersionContentView takes them from the history model.
 */
export type MarkdownOptions = Pick<
  MarkdownDocumentViewProps,
  'markdownPath' | 'imageCacheKeyPrefix' | 'loadImageBlob' | 'onOpenHalvetUri'
>;

interface VersionViewerProps {
  history: OutputVersionModel;
  markdown: MarkdownOptions;
}

/** Shows the selected version's content or changes, or else why it can't. */
export function VersionViewer({ history, markdown }: VersionViewerProps) {
  const { t } = useTranslate();
  const { commitId, baseCommitId, listStatus, diffStatus, diffText } = history;
  // Built up front because two branches return it: the one without a selected version and the one
  // without a base.
  const listState = <VersionHistoryStateView status={listStatus} onRetry={history.retryList} />;

  if (!commitId) {
    // While the list is loading or has failed, it is too early to ask the user to choose from it,
    // so its state is shown before the note.
    if (listStatus !== 'ready') return listState;
    return (
      <Note
        text={t('compile_output_snapshot_missing', {}, '此产出未提供正文快照引用，请选择一个历史版本查看')}
      />
    );
  }
  // Plain content needs no base, so this comes before the base checks.
  if (!history.isDiffVisible || !history.canViewDiff)
    return <VersionContentView history={history} markdown={markdown} />;
  // Must precede the base check, or a file's only version would ask for a base that can't be
  // chosen.
  if (history.canViewAddedFileDiff) return <AddedFileDiff history={history} markdown={markdown} />;
  if (!baseCommitId) {
    if (listStatus !== 'ready') return listState;
    return <Note text={t('compile_select_diff_base', {}, '请选择要比较的起始版本')} />;
  }
  if (diffStatus !== 'ready')
    return <VersionHistoryStateView status={diffStatus} onRetry={history.retryDiff} />;
  // Empty text in a ready diff means that the two versions are the same. The code then falls
  // through to the notice and the full content.
  if (diffText) {
    return (
      <VersionDiffView
        diffText={diffText}
        viewMode={history.viewMode}
        isDeletedFile={history.isDeletedVersion}
      />
    );
  }
  return (
    <>
      <p className="kx-output-versions__identical" role="status">
        {t('compile_diff_no_changes_compact', {}, '此版本与对比版本内容一致，以下为当前版本正文')}
      </p>
      <VersionContentView history={history} markdown={markdown} />
    </>
  );
}

/** A file's only version has no base, so all of its content counts as added. */
function AddedFileDiff({ history, markdown }: VersionViewerProps) {
  const { content, selectedFile, viewMode } = history;
  // Rebuilds the diff text only when the content or the address changes, not on each render.
  const diffText = useMemo(
    () => markdownAsAddedDiff(content, selectedFile?.uri),
    [content, selectedFile?.uri],
  );
  // Without diff text, VersionContentView takes over and explains content that is loading, failed,
  // deleted or missing.
  if (!diffText) return <VersionContentView history={history} markdown={markdown} />;
  return <VersionDiffView diffText={diffText} viewMode={viewMode} isDeletedFile={false} />;
}

function VersionContentView({ history, markdown }: VersionViewerProps) {
  const { t } = useTranslate();
  const { content, contentStatus } = history;
  if (contentStatus !== 'ready')
    return <VersionHistoryStateView status={contentStatus} onRetry={history.retryContent} />;
  // Checked before missing content, so that a deleted file gets its own note instead of
  // "unavailable".
  if (history.isDeletedVersion) {
    return <Note text={t('compile_version_file_deleted_empty', {}, '此版本的文件已被删除，暂无正文')} />;
  }
  if (content === undefined)
    return <Note text={t('compile_snapshot_unavailable', {}, '此快照正文暂不可用')} />;
  return (
    <div className="kx-output-versions__document">
      <MarkdownDocumentView
        content={content}
        viewMode={history.viewMode === 'markdown' ? 'source' : 'preview'}
        markdownPath={markdown.markdownPath}
        imageCacheKeyPrefix={markdown.imageCacheKeyPrefix}
        loadImageBlob={markdown.loadImageBlob}
        onOpenHalvetUri={markdown.onOpenHalvetUri}
      />
    </div>
  );
}

/**
 * "ready" here only means that there is nothing to wait for or retry; the title carries the
 * message.
 */
const Note = ({ text }: { text: string }) => <VersionHistoryStateView status="ready" title={text} />;
