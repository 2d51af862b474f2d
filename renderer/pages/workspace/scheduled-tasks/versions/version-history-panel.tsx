import { TabStrip } from '@workspace-ui/components/tab-strip/tab-strip';
import { type ReactNode, useId } from 'react';
import { useTranslate } from '../frame/text-contexts';
import { VersionCopyButton } from '../widgets/version-copy-button';
import type { OutputVersionModel, VersionViewMode } from './use-output-version-history';
import { VersionFileSelect } from './version-file-select';
import { VersionSidebar } from './version-sidebar';

interface VersionHistoryPanelProps {
  history: OutputVersionModel;
  isLocked: boolean;
  rollbackButton: ReactNode;
  /** The content of the viewer area. */
  children: ReactNode;
}

/** Lays out the version list beside the toolbar and the viewer. */
export function VersionHistoryPanel({
  history,
  isLocked,
  rollbackButton,
  children,
}: VersionHistoryPanelProps) {
  const { t } = useTranslate();
  const id = useId();
  const panelId = `${id}-panel`;
  return (
    <div className="kx-output-versions__panel">
      <VersionSidebar history={history} isLocked={isLocked} />
      <section className="kx-output-versions__content">
        <div className="kx-output-versions__toolbar">
          <VersionFileSelect
            files={history.files}
            selected={history.selectedFile}
            isDisabled={isLocked}
            onChange={history.selectFile}
          />
          <TabStrip<VersionViewMode>
            id={id}
            label={t('experience_history_content_view', {}, '历史版本正文视图')}
            items={[
              { key: 'preview', label: t('preview', {}, '预览'), panelId },
              { key: 'markdown', label: 'Markdown', panelId },
            ]}
            activeKey={history.viewMode}
            onChange={history.setViewMode}
          />
          {rollbackButton}
          <VersionCopyButton
            label={t('copy_original', {}, '复制原文')}
            value={history.content}
            isDisabled={history.contentStatus !== 'ready'}
          />
        </div>
        <div
          id={panelId}
          className="kx-output-versions__viewer"
          role="tabpanel"
          aria-labelledby={`${id}-${history.viewMode}`}
        >
          {children}
        </div>
      </section>
    </div>
  );
}
