import { useNotices } from '@renderer/components/actions/notices';
import { textIn } from '@renderer/language/pick-text';
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import { useObservable } from '@ui-base/state/use-observable';
import { AlwaysActiveSurface } from '@ui-base/surface/surface-active';
import { LazyComponent } from '@workspace-ui/monitoring/lazy-component';
import { useEffect, useRef } from 'react';
import { messageOf } from './flow/message-of';
import { openQuestion } from './flow/replace-question';
import { type ImportDialogAction, isCloudConnector } from './import-action';
import type { ImportModalProps } from './import-modal';
import { useCloseWhileMounted } from './use-close-while-mounted';

export interface ImportActionHostProps extends Omit<ImportModalProps, 'action'> {
  action: ImportDialogAction | undefined;
}

const loadModal = async () => ({ default: (await import('./import-modal')).ImportModal });

const loadQuestion = async () => ({
  default: (await import('./flow/replace-question-dialog')).ReplaceQuestionDialog,
});

/** Carries out the pending import action, and asks the questions of the imports that are under way. */
export function ImportActionHost(props: ImportActionHostProps) {
  return (
    <>
      <PendingAction {...props} />
      <ImportQuestion key={props.targetKey} />
    </>
  );
}

/** Shows the action's dialog, or opens a cloud connector in the system browser. */
function PendingAction({ action, ...props }: ImportActionHostProps) {
  if (!action || action === 'scheduled-tasks') return null;
  if (isCloudConnector(action)) {
    return (
      <CloudConnector key={action} connector={action} language={props.language} onClose={props.onClose} />
    );
  }
  return <LazyComponent key={action} load={loadModal} contentProps={{ ...props, action }} />;
}

function ImportQuestion() {
  const question = useObservable(openQuestion);
  // The run must not wait for an answer that can no longer be given.
  useEffect(() => () => openQuestion.getSnapshot()?.answer('cancel'), []);
  return (
    question && (
      <AlwaysActiveSurface>
        <LazyComponent load={loadQuestion} contentProps={question} />
      </AlwaysActiveSurface>
    )
  );
}

interface CloudConnectorProps extends Pick<ImportModalProps, 'language' | 'onClose'> {
  connector: string;
}

function CloudConnector({ connector, language, onClose }: CloudConnectorProps) {
  const { toast } = useNotices();
  const close = useCloseWhileMounted(onClose);
  const isRequested = useRef(false);

  useEffect(() => {
    if (isRequested.current) return;
    isRequested.current = true;
    const text = textIn(language);
    const opened = text(
      '已在系统浏览器打开云端工作台完成该连接器授权与配置',
      'Opened Cloud Workbench in your system browser to authorize and configure this connector',
    );
    const unsupported = text(
      '当前连接方式不支持该云端连接器',
      'Current connection mode does not support this cloud connector',
    );
    DesktopApi.workbench
      .openCloudConnector(connector)
      .then(({ ok, error }) => (ok ? toast('info', opened) : toast('warning', error || unsupported)))
      .catch((error) => toast('warning', messageOf(error) || unsupported))
      .finally(close);
  }, [connector, language, toast, close]);

  return null;
}
