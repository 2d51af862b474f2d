import './skill-upload-panel.css';
import { Button } from '@ui-base/controls/primitives/button';
import { textOrNothing } from '@ui-base/records/plain-object';
import { useSubmission } from '@ui-base/state/use-submission';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { withSignal } from '@workspace-ui/client/request-options';
import { FormField } from '@workspace-ui/components/fields/form-field';
import { Select } from '@workspace-ui/components/select/select';
import { SelectOption } from '@workspace-ui/components/select/select-option';
import { useRequestIdentity } from '@workspace-ui/context/provider-context';
import { ArrowRightIcon, FolderIcon } from '@workspace-ui/icons/interface-icons';
import { useMessageNotices } from '@workspace-ui/notices/use-message-notices';
import { useId, useLayoutEffect, useRef, useState } from 'react';
import type { ContextReference } from '../../context-reference';
import { compileCardLabels } from '../compile-card-labels';
import { SKILL_FILE_NAME } from '../compile-uri-rules';
import { SkillFileField } from './skill-file-field';
import { AGENT_SKILLS_URI, personalSkillsUri, readSkillFile, uploadSkill } from './skill-upload';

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
  const id = useId();
  const personalUri = personalSkillsUri(textOrNothing(useRequestIdentity(requestOptions).userId));
  const [file, setFile] = useState<File>();
  const [isForAgent, setForAgent] = useState(false);
  const destination = isForAgent ? AGENT_SKILLS_URI : personalUri;
  const [showToast, toasts, closeToasts] = useMessageNotices();
  const { busy, run } = useSubmission();

  useLayoutEffect(() => {
    onBusyChange(busy);
    return () => onBusyChange(false);
  }, [busy, onBusyChange]);

  // The chosen file replaces the drop zone, which had the focus.
  const confirmRef = useRef<HTMLButtonElement>(null);
  useLayoutEffect(() => {
    if (file) confirmRef.current?.focus();
  }, [file]);

  const choose = (files: File[]) => {
    const isAccepted = files.length === 1 && files[0]?.name === SKILL_FILE_NAME;
    setFile(isAccepted ? files[0] : undefined);
    closeToasts();
    if (files.length > 0 && !isAccepted) showToast('error', { content: labels.skillFileInvalid });
  };
  const upload = async (chosen: File, signal: AbortSignal) => {
    const options = withSignal(requestOptions, signal);
    closeToasts();
    const text = await readSkillFile(chosen);
    if (options.signal.aborted) return;
    if (text === undefined) return showToast('error', { content: labels.skillFileUnreadable });
    const entry = await uploadSkill(client, text, destination, options);
    if (options.signal.aborted) return;
    if (entry) onUploaded(entry);
    else showToast('error', { content: labels.skillUploadMissingPath });
  };

  return (
    <>
      {toasts}
      <div className="kx-halvet-bot__compile-skill-upload-header">
        <Button variant="text" size="small" aria-label={labels.back} disabled={busy} onClick={onCancel}>
          <ArrowRightIcon aria-hidden="true" />
        </Button>
        <h2 className="kx-context-picker__title">{labels.skillUploadTitle}</h2>
      </div>
      <FormField id={`${id}-file`} label={labels.skillFile} group>
        {() => <SkillFileField file={file} busy={busy} onChoose={choose} />}
      </FormField>
      <FormField id={`${id}-destination`} label={labels.skillSaveDirectory}>
        {(control) => (
          <Select
            {...control}
            disabled={busy}
            value={[destination]}
            onChange={([uri]) => setForAgent(uri === AGENT_SKILLS_URI)}
          >
            {[personalUri, AGENT_SKILLS_URI].map((uri) => (
              <SelectOption key={uri} value={uri}>
                <span className="kx-halvet-bot__compile-skill-directory">
                  <FolderIcon width={14} height={14} aria-hidden="true" />
                  {uri}
                </span>
              </SelectOption>
            ))}
          </Select>
        )}
      </FormField>
      <footer className="kx-halvet-bot__compile-skill-upload-footer">
        <Button variant="text" disabled={busy} onClick={onCancel}>
          {labels.skillUploadCancel}
        </Button>
        <Button
          ref={confirmRef}
          variant="primary"
          loading={busy}
          disabled={!file}
          onClick={() => file && run((signal) => upload(file, signal))}
        >
          {labels.skillUploadConfirm}
        </Button>
      </footer>
    </>
  );
}
