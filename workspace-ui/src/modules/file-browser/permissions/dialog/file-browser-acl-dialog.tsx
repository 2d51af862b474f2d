import './file-browser-acl-dialog.css';
import '@ui-base/theme/visually-hidden.css';
import { Button } from '@ui-base/controls/primitives/button';
import { LoadingNote } from '@ui-base/controls/primitives/loading-note';
import type { UiLocale } from '@ui-base/language/ui-language';
import { useExposureRef } from '@workspace-ui/analytics/use-exposure-event';
import { Dialog } from '@workspace-ui/components/dialog/dialog';
import { ErrorContent } from '@workspace-ui/components/error-content/error-content';
import { WorkflowErrorNotice } from '@workspace-ui/components/workflow/workflow-views';
import { type RefObject, useEffect, useRef, useState } from 'react';
import type { AclOptions } from '../acl-options';
import { AclConfirmation } from './acl-confirmation';
import { AclEditor } from './acl-editor';
import { type AclControllerOptions, useAclDialogController } from './use-acl-dialog-controller';

export interface FileBrowserAclDialogProps extends Omit<AclControllerOptions, 'readOnly'> {
  locale: UiLocale;
  options: AclOptions;
  triggerRef: RefObject<HTMLElement | null>;
  onClose(): void;
}

/** Shows and edits who may do what on one node. Open for as long as it is rendered. */
export default function FileBrowserAclDialog(props: FileBrowserAclDialogProps) {
  const { uri, text, locale, options, requestOptions, triggerRef, onClose, onUpdated, onPermissionDenied } =
    props;
  const acl = useAclDialogController({
    uri,
    text,
    requestOptions,
    readOnly: options.readOnly,
    onUpdated,
    onPermissionDenied,
  });
  const { report, confirmation, saving, loadError } = acl;
  const heading = useRef<HTMLHeadingElement>(null);
  const headingRef = useExposureRef('file_browser_acl_dialog_show', heading);

  // A confirmation replaces the editor, so the control that had the focus is gone when it closes.
  const [hasAsked, setHasAsked] = useState(false);
  if (confirmation && !hasAsked) setHasAsked(true);
  useEffect(() => {
    if (hasAsked && !confirmation) heading.current?.focus();
  }, [hasAsked, confirmation]);

  const isRestore = confirmation?.mode === 'inherit';
  const question = isRestore ? text.restoreTitle : text.stopTitle;
  const requestClose = () => {
    if (confirmation && !saving) acl.cancel();
    else onClose();
  };
  return (
    <Dialog
      open
      title={confirmation ? question : text.title}
      className={confirmation ? 'kx-file-browser-acl-confirm' : 'kx-file-browser-acl'}
      closeLabel={text.close}
      maskClosable={false}
      locale={locale}
      triggerRef={triggerRef}
      onClose={requestClose}
    >
      {!confirmation && (
        <h2 ref={headingRef} className="kx-file-browser-acl__heading" tabIndex={-1}>
          {text.title}
        </h2>
      )}
      <WorkflowErrorNotice error={acl.saveError} title={text.saveFailed} />
      {loadError && (
        <ErrorContent
          size="compact"
          title={text.loadFailed}
          details={loadError.message}
          actions={
            <Button size="small" onClick={acl.retry}>
              {text.retry}
            </Button>
          }
        />
      )}
      <p className={confirmation ? 'kx-visually-hidden' : 'kx-file-browser-acl__status'} role="status">
        {saving && text.saving}
      </p>
      {acl.loading && <LoadingNote text={text.loading} />}
      {report && confirmation && (
        <AclConfirmation
          title={question}
          isRestore={isRestore}
          report={report}
          text={text}
          saving={saving}
          onCancel={requestClose}
          onConfirm={acl.confirm}
        />
      )}
      {report && !confirmation && (
        <AclEditor
          report={report}
          text={text}
          options={options}
          requestOptions={requestOptions}
          disabled={!acl.canChange}
          saving={saving}
          autoFocus={!hasAsked}
          onChange={acl.change}
          onRestore={acl.restore}
        />
      )}
    </Dialog>
  );
}
