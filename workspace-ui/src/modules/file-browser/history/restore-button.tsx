import { Button } from '@ui-base/controls/primitives/button';
import { displayHalvetUri } from '@ui-base/resource-uri/display-uri';
import type { RequestOptions } from '@workspace-ui/client/kx-client';
import { withLocalFeedback } from '@workspace-ui/client/scoped/failure-reporting';
import { Dialog } from '@workspace-ui/components/dialog/dialog';
import { ErrorContent } from '@workspace-ui/components/error-content/error-content';
import { useWorkflowAction } from '@workspace-ui/components/workflow/use-workflow-action';
import { InfoIcon, RestoreIcon } from '@workspace-ui/icons/interface-icons';
import { useMessageNotices } from '@workspace-ui/notices/use-message-notices';
import { writeFailureTitle } from '@workspace-ui/notices/write-failure';
import type { FileVersion } from '@workspace-ui/server/file-version';
import { restoreVersion } from '@workspace-ui/server/versions';
import { useRef, useState } from 'react';
import type { HistoryViewProps } from './history-controls';
import { formatVersionTime } from './version-label';

interface RestoreButtonProps extends HistoryViewProps {
  uri: string;
  requestOptions?: RequestOptions;
  onUpdated?(): void;
}

/** Restores the selected version after a confirmation. */
export function RestoreButton({ history, text, uri, requestOptions, onUpdated }: RestoreButtonProps) {
  const { list, versions, selected, content } = history;
  const [latest] = versions;
  const [confirming, setConfirming] = useState<FileVersion>();
  const [showToast, toasts] = useMessageNotices();
  const action = useWorkflowAction(uri, requestOptions);
  const button = useRef<HTMLButtonElement>(null);
  const close = () => {
    action.leave();
    setConfirming(undefined);
  };

  const restore = (version: FileVersion) => {
    if (!latest) return;
    void action.run(
      (client, options) =>
        restoreVersion(withLocalFeedback(client), uri, { version, latest }, options).catch((error) => {
          // Someone else has saved meanwhile, or only the response was lost. The next attempt needs to know that version.
          list.retry();
          throw error;
        }),
      {
        endNotice: {
          action: text.rollbackConfirm,
          done: text.rollbackSaved,
          failed: text.failureTitle(text.rollbackConfirm),
        },
        onSuccess({ result }, isSeen) {
          close();
          if (isSeen) {
            showToast('success', {
              content: result === 'noop' ? text.rollbackUnchanged : text.rollbackSaved,
            });
          }
          list.retry();
          onUpdated?.();
        },
      },
    );
  };

  return (
    <>
      {toasts}
      {selected && (
        <Button
          ref={button}
          size="small"
          disabled={typeof content.data !== 'string' || selected === latest}
          onClick={() => {
            action.reset();
            setConfirming(selected);
          }}
        >
          <RestoreIcon width={14} height={14} />
          {text.rollback}
        </Button>
      )}
      {confirming && (
        <Dialog
          open
          title={text.rollbackTitle}
          className="kx-file-browser-workflow kx-file-history-restore"
          triggerRef={button}
          onClose={close}
        >
          <h2>
            <InfoIcon width={16} height={16} />
            {text.rollbackTitle}
          </h2>
          <p className="kx-file-history-restore__hint">{text.rollbackHint}</p>
          <p className="kx-file-browser-workflow__uri">{`${displayHalvetUri(uri)} · ${formatVersionTime(confirming, versions)}`}</p>
          {action.error && (
            <ErrorContent
              size="inline-card"
              title={writeFailureTitle(action.error, text.failureTitle(text.rollbackConfirm))}
              description={action.error.message}
            />
          )}
          <div className="kx-file-browser-workflow__actions">
            <Button variant="text" onClick={close}>
              {action.pending ? text.close : text.cancel}
            </Button>
            <Button
              variant="primary"
              loading={action.pending || list.loading}
              disabled={!latest}
              onClick={() => restore(confirming)}
            >
              {text.rollbackConfirm}
            </Button>
          </div>
        </Dialog>
      )}
    </>
  );
}
