/*
 * Lets the user pick one skill file and a directory, and stores the skill there. Submitting the
 * form starts `upload` through `run`, which reads the file and looks for a skill of the same name.
 * If there is one, the run ends and the form shows a question in place of an error. Agreeing to it
 * starts `upload` again, and `ownUri` tells that second run to skip the lookup.
 */
import { thrownMessage } from '@shared/thrown-values';
import { Button } from '@ui-base/controls/primitives/button';
import { textOrNothing } from '@ui-base/records/plain-object';
import { useSubmission } from '@ui-base/state/use-submission';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { withLocalFeedback } from '@workspace-ui/client/scoped/failure-reporting';
import {
  AGENT_SKILLS_URI,
  personalSkillsUri,
  readSkillFile,
  skillNameIn,
  uploadSkill,
} from '@workspace-ui/compile/skill-upload';
import { SKILL_FILE_NAME } from '@workspace-ui/compile/uri-rules';
import { useRequestIdentity } from '@workspace-ui/context/provider-context';
import { endNoticeOf, useEndNotice } from '@workspace-ui/notices/use-end-notice';
import { useMessageNotices } from '@workspace-ui/notices/use-message-notices';
import { writeFailureText } from '@workspace-ui/notices/write-failure';
import { lookAt } from '@workspace-ui/server/files';
import { useRef, useState } from 'react';
import type { ContextReference } from '../../context-reference';
import { compileCardLabels } from '../compile-card-labels';
import { SkillFileField } from './skill-file-field';
import { SkillUploadForm } from './skill-upload-form';

interface SkillUploadPanelProps {
  client: KxClient;
  requestOptions?: RequestOptions;
  onCancel(): void;
  /**
   * Called only when the upload has returned an address and its run was not aborted.
   */
  onUploaded(skillFile: ContextReference): void;
}

export function SkillUploadPanel(props: SkillUploadPanelProps) {
  const { requestOptions = {}, onCancel, onUploaded } = props;
  const client = withLocalFeedback(props.client);
  const labels = compileCardLabels();
  const endNotice = endNoticeOf(labels.skillUploadTitle);
  const userId = textOrNothing(useRequestIdentity(requestOptions).userId);
  // Stays undefined until an acceptable file is chosen, and so keeps the confirm button disabled.
  const [file, setFile] = useState<File>();
  /** The skill that the upload would replace. */
  const [existing, setExisting] = useState<{ uri: string; directory: string }>();
  /** What the user has agreed to replace, or has sent before without an answer. */
  const ownUri = useRef<string>(undefined);
  const [showToast, toasts, closeToasts] = useMessageNotices();
  const { busy, failure, setFailure, run } = useSubmission();
  const tellEnd = useEndNotice();

  // Each choice clears the question and the failure that belonged to the previous file. An empty
  // list removes the file without a message.
  const choose = (files: File[]) => {
    // The name must match exactly, so `skill.md` in small letters is refused.
    const isAccepted = files.length === 1 && files[0]?.name === SKILL_FILE_NAME;
    setFile(isAccepted ? files[0] : undefined);
    setExisting(undefined);
    setFailure(undefined);
    closeToasts();
    if (files.length > 0 && !isAccepted) showToast('error', { content: labels.skillFileInvalid });
  };
  // After each wait the signal is checked, so an aborted run neither changes the panel nor calls
  // `onUploaded`.
  const upload = async (chosen: File, directory: string, signal: AbortSignal) => {
    closeToasts();
    const text = await readSkillFile(chosen);
    if (signal.aborted) return;
    // Only undefined means that reading failed. An empty file goes on to the upload.
    if (text === undefined) return showToast('error', { content: labels.skillFileUnreadable });
    const name = skillNameIn(text);
    const skillUri = name && `${directory}/${name}`;
    if (skillUri && skillUri !== ownUri.current) {
      const isTaken = (await lookAt(client, skillUri, { ...requestOptions, signal })) !== undefined;
      if (signal.aborted) return;
      setExisting(isTaken ? { uri: skillUri, directory } : undefined);
      // `ownUri` is still unchanged here, so pressing confirm again asks the same question again.
      if (isTaken) return;
    }
    // Set before sending. If the answer gets lost, the next try finds its own address here and
    // doesn't ask whether to replace what it may have stored itself.
    ownUri.current = skillUri;
    // Unlike the lookup, the upload gets no signal, so aborting the run does not cancel the
    // request.
    const sent = uploadSkill(client, text, directory, requestOptions);
    const uri = await tellEnd(sent, () => !signal.aborted, endNotice);
    if (signal.aborted) return;
    if (uri) onUploaded({ uri, name: SKILL_FILE_NAME, type: 'file' });
    else showToast('error', { content: labels.skillUploadMissingPath });
  };

  // The directory comes from the question, not from the form's present choice, so only the skill
  // that was named gets replaced. `ownUri` must be set before `run`, because `upload` compares
  // against it.
  const replace = ({ uri, directory }: NonNullable<typeof existing>) => {
    ownUri.current = uri;
    setExisting(undefined);
    if (file) void run((signal) => upload(file, directory, signal));
  };

  // An open question takes precedence over an earlier failure in the error slot. Two directories
  // are always offered, so the form needs no `defaultDirectory` text.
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
        error={
          existing ? (
            <>
              {labels.skillExists(existing.uri)}
              <Button variant="text" size="small" onClick={() => replace(existing)}>
                {labels.replaceSkill}
              </Button>
            </>
          ) : (
            failure && writeFailureText(failure.cause, thrownMessage(failure.cause), endNotice.failed)
          )
        }
        onSubmit={(directory) => file && run((signal) => upload(file, directory, signal))}
        onCancel={onCancel}
      >
        <SkillFileField file={file} busy={busy} onChoose={choose} />
      </SkillUploadForm>
    </>
  );
}
