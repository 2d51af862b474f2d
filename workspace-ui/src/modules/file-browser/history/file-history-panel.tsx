import { copyText } from '@ui-base/copying/copy-text';
import { displayHalvetUri } from '@ui-base/resource-uri/display-uri';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';
import { MiddleEllipsisPath } from '@workspace-ui/components/middle-ellipsis-path/middle-ellipsis-path';
import { CopyTextButton } from '@workspace-ui/components/path-copy/copy-text-button';
import { PathCopyButton } from '@workspace-ui/components/path-copy/path-copy-button';
import { TabStrip } from '@workspace-ui/components/tab-strip/tab-strip';
import { WorkflowQueryState } from '@workspace-ui/components/workflow/workflow-views';
import { type ReactNode, useId, useState } from 'react';
import type { WorkflowBodyProps } from '../model/workflow-body-props';
import { CompareSwitch, ComparisonSelect, VersionSelect } from './history-controls';
import { RestoreButton } from './restore-button';
import { useFileHistory } from './use-file-history';
import { VersionSidebar } from './version-sidebar';
import { VersionViewer, type VersionViewMode } from './version-viewer';

export interface FileHistoryPanelProps extends WorkflowBodyProps {
  /** A wiki file: its conflict trailer is hidden, and its versions can be restored. */
  versioned: boolean;
  showContent: boolean;
  /** Given in a directory's history, whose controls stand above the content in place of a sidebar. */
  fileSelector?: ReactNode;
}

/** The history of one file. */
export function FileHistoryPanel(props: FileHistoryPanelProps) {
  const { uri, versioned, showContent, canWrite, text, requestOptions, onUpdated, fileSelector } = props;
  const isInDirectory = fileSelector !== undefined;
  const history = useFileHistory({
    uri,
    versioned,
    showContent,
    requestOptions,
    startsComparing: isInDirectory,
  });
  const { list, versions, selected, content } = history;
  const [view, setView] = useState<VersionViewMode>('preview');
  const tabsId = useId();

  const copyPath = async () => {
    await copyText(displayHalvetUri(uri));
    return true;
  };

  return (
    <div
      className={
        isInDirectory ? 'kx-file-history__body kx-file-history__single-pane' : 'kx-file-history__body'
      }
    >
      {isInDirectory ? (
        <div className="kx-file-history__directory-version-controls">
          {fileSelector}
          <VersionSelect
            history={history}
            text={text}
            label={text.selectVersion}
            options={versions}
            value={selected}
            onChange={history.select}
          />
          <ComparisonSelect history={history} text={text} />
          <CompareSwitch history={history} text={text} />
        </div>
      ) : (
        <VersionSidebar history={history} text={text} showContent={showContent} />
      )}
      {showContent && (
        <section className="kx-file-history__panel">
          <div className="kx-file-history__toolbar">
            {!isInDirectory && (
              <div className="kx-file-history__path">
                <MiddleEllipsisPath value={uri} focusable />
                <PathCopyButton
                  label={text.copyPath}
                  successLabel={text.pathCopied}
                  failureLabel={text.copyFailed}
                  onClick={copyPath}
                />
              </div>
            )}
            <TabStrip<VersionViewMode>
              id={tabsId}
              label={text.historyView}
              className="kx-file-history__segmented"
              items={[
                { key: 'preview', label: text.historyPreview },
                { key: 'source', label: text.historyMarkdown },
              ]}
              activeKey={view}
              onChange={setView}
            />
            <div className="kx-file-history__actions">
              {canWrite && versioned && (
                <RestoreButton
                  history={history}
                  text={text}
                  uri={uri}
                  requestOptions={requestOptions}
                  onUpdated={onUpdated}
                />
              )}
              <CopyTextButton
                key={selected?.id}
                value={content.data ?? undefined}
                labels={{ idle: text.copyOriginal, copied: text.copied, failed: text.copyFailed }}
              />
            </div>
          </div>
          <div className="kx-file-history__viewer" role="tabpanel" aria-labelledby={`${tabsId}-${view}`}>
            {isInDirectory && <WorkflowQueryState query={list} text={text} showLoading={false} />}
            {isInDirectory && list.data?.length === 0 && (
              <EmptyState illustration="documents" title={text.historyEmpty} />
            )}
            <VersionViewer
              history={history}
              text={text}
              view={view}
              requestOptions={requestOptions}
              onOpenUri={props.onOpenUri}
            />
          </div>
        </section>
      )}
    </div>
  );
}
