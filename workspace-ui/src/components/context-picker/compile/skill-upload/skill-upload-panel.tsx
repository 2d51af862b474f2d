import { textOrNothing } from '@ui-base/records/plain-object';
import { useSubmission } from '@ui-base/state/use-submission';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { withSignal } from '@workspace-ui/client/request-options';
import {
  AGENT_SKILLS_URI,
  personalSkillsUri,
  readSkillFile,
  uploadSkill,
} from '@workspace-ui/compile/skill-upload';
import { SKILL_FILE_NAME } from '@workspace-ui/compile/uri-rules';
import { useRequestIdentity } from '@workspace-ui/context/provider-context';
import { useMessageNotices } from '@workspace-ui/notices/use-message-notices';
import { useLayoutEffect, useState } from 'react';
import type { ContextReference } from '../../context-reference';
import { compileCardLabels } from '../compile-card-labels';
import { SkillFileField } from './skill-file-field';
import { SkillUploadForm } from './skill-upload-form';

interface SkillUploadPanelProps {
  /** Must report failed requests itself: the panel doesn't. */
  client: KxClient;
  requestOptions?: RequestOptions;
  onBusyChange(busy: boolean): void;
  onCancel(): void;
  onUploaded(skillFile: ContextReference): void;
}

export function SkillUploadPanel(props: SkillUploadPanelProps) {
  const { client, requestOptions, onBusyChange, onCancel, onUploaded } = props;
  const labels = compileCardLabels();
  const userId = textOrNothing(useRequestIdentity(requestOptions).userId);
  const [file, setFile] = useState<File>();
  const [showToast, toasts, closeToasts] = useMessageNotices();
  const { busy, run } = useSubmission();

  useLayoutEffect(() => {
    onBusyChange(busy);
    return () => onBusyChange(false);
  }, [busy, onBusyChange]);

  const choose = (files: File[]) => {
    const isAccepted = files.length === 1 && files[0]?.name === SKILL_FILE_NAME;
    setFile(isAccepted ? files[0] : undefined);
    closeToasts();
    if (files.length > 0 && !isAccepted) showToast('error', { content: labels.skillFileInvalid });
  };
  const upload = async (chosen: File, directory: string, signal: AbortSignal) => {
    const options = withSignal(requestOptions, signal);
    closeToasts();
    const text = await readSkillFile(chosen);
    if (options.signal.aborted) return;
    if (text === undefined) return showToast('error', { content: labels.skillFileUnreadable });
    const uri = await uploadSkill(client, text, directory, options);
    if (options.signal.aborted) return;
    if (uri) onUploaded({ uri, name: SKILL_FILE_NAME, type: 'file' });
    else showToast('error', { content: labels.skillUploadMissingPath });
  };

  return (
    <>
      {toasts}
      <SkillUploadForm
        texts={{
          title: labels.skillUploadTitle,
          back: labels.back,
          file: labels.skillFile,
          directory: labels.skillSaveDirectory,
          cancel: labels.skillUploadCancel,
          confirm: labels.skillUploadConfirm,
        }}
        directories={[personalSkillsUri(userId), AGENT_SKILLS_URI]}
        hasFile={file !== undefined}
        busy={busy}
        onSubmit={(directory) => file && run((signal) => upload(file, directory, signal))}
        onCancel={onCancel}
      >
        <SkillFileField file={file} busy={busy} onChoose={choose} />
      </SkillUploadForm>
    </>
  );
}
