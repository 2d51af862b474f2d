/*
 * Lays out the row above a preview: the path with its copy button on one side, the actions on the
 * other. It splits the path, looks up whether the last cached breadcrumb layout belongs to a file
 * in the same directory, and passes that on as a starting point. The action side is the built-in
 * toolbar unless the host supplies its own.
 */
import './preview-header.css';
import { classNames } from '@ui-base/text/class-names';
import { useExposureEvent } from '@workspace-ui/analytics/use-exposure-event';
import { PathCopyButton } from '@workspace-ui/components/path-copy/path-copy-button';
import { useContext, useState } from 'react';
import type { PreviewActionContext, PreviewActionList } from '../model/preview-action';
import { PreviewBreadcrumbCacheContext } from '../model/preview-host-context';
import type { PreviewSlots, PreviewToolbarOptions } from '../model/preview-tab';
import { usePreviewTexts } from '../model/preview-texts';
import { splitPath } from './path-segments';
import { PreviewBreadcrumb } from './preview-breadcrumb';
import { PreviewToolbar } from './preview-toolbar';

interface PreviewHeaderProps {
  context: PreviewActionContext;
  actions: PreviewActionList;
  toolbar: Required<PreviewToolbarOptions>;
  slots?: PreviewSlots;
  /** The toolbar's width isn't final yet, so the path would be folded twice. */
  breadcrumbPending: boolean;
  onOpenParent?(uri: string): void;
}

export function PreviewHeader(props: PreviewHeaderProps) {
  const { context, actions, toolbar, slots = {}, breadcrumbPending, onOpenParent } = props;
  const { path, source, busy } = context;
  const { segments, title } = splitPath(path, source.fileName);
  const cache = useContext(PreviewBreadcrumbCacheContext);
  // Read once per mount. The breadcrumb overwrites the cache as soon as it has measured itself,
  // and the sibling must remain the file shown before.
  const [cached] = useState(cache?.current);
  // The same directory with the same title is no sibling, so that file is laid out afresh.
  const sibling = cached?.parent === segments.at(-1)?.uri && cached?.title !== title ? cached : undefined;
  // A sibling's layout can be shown at once; otherwise the path stays hidden until the toolbar is
  // settled.
  const isHidden = breadcrumbPending && !sibling;

  // The key gives each path a new toolbar, so no state carries over from the previous file.
  const ownToolbar = (
    <PreviewToolbar
      key={path}
      context={context}
      toolbar={toolbar}
      actions={actions}
      extraActions={slots.extraActions}
    />
  );
  // The slot has four cases: undefined keeps the built-in toolbar, null removes the whole action
  // area, a function is called with the context, and any other node is shown as it is.
  const hostToolbar = typeof slots.actions === 'function' ? slots.actions(context) : slots.actions;
  return (
    <div className="kx-file-preview__header">
      <div
        className={classNames('kx-file-preview__path-row', isHidden && 'kx-file-preview__path-row--pending')}
        aria-hidden={isHidden || undefined}
      >
        <PreviewBreadcrumb
          segments={segments}
          title={title}
          hidden={isHidden}
          sibling={sibling}
          disabled={busy && !context.editing}
          hiddenPathMenu={slots.hiddenPathMenu}
          onOpen={onOpenParent}
        />
        {toolbar.copyPath && context.canCopyPath && (
          <CopyPathButton key={path} disabled={busy} onClick={context.copyPath} />
        )}
        {slots.titleExtra}
      </div>
      {slots.actions !== null && (
        <div className="kx-file-preview__header-actions">
          {slots.actions === undefined ? ownToolbar : hostToolbar}
        </div>
      )}
    </div>
  );
}

/**
 * A component of its own, so that the exposure hook is mounted only together with the button.
 */
function CopyPathButton({ disabled, onClick }: { disabled: boolean; onClick(): Promise<boolean> }) {
  const text = usePreviewTexts();
  const exposureRef = useExposureEvent('file_preview_copy_path_show');
  return (
    <span className="kx-file-preview__copy-path">
      <PathCopyButton
        label={text.copyPath}
        successLabel={text.copied}
        failureLabel={text.copyFailed}
        disabled={disabled}
        buttonRef={exposureRef}
        onClick={onClick}
      />
    </span>
  );
}
