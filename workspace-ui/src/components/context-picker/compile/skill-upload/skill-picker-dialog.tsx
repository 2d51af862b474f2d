import { Button } from '@ui-base/controls/primitives/button';
import { classNames } from '@ui-base/text/class-names';
import type { RequestOptions } from '@workspace-ui/client/kx-client';
import { Dialog } from '@workspace-ui/components/dialog/dialog';
import { useClient } from '@workspace-ui/context/use-client';
import { PlusIcon } from '@workspace-ui/icons/interface-icons';
import { type RefObject, useState } from 'react';
import { ContextPickerContent } from '../../context-picker';
import type { ContextPickerContentProps } from '../../context-picker-props';
import type { ContextReference } from '../../context-reference';
import { compileCardLabels } from '../compile-card-labels';
import { SkillUploadPanel } from './skill-upload-panel';

interface SkillPickerDialogProps {
  picker: ContextPickerContentProps;
  requestOptions?: RequestOptions;
  triggerRef?: RefObject<HTMLElement | null>;
  onUploaded(skillFile: ContextReference): void;
}

/** The dialog of the skill picker, which turns into an upload panel to add a skill. */
export function SkillPickerDialog({
  picker,
  requestOptions,
  triggerRef,
  onUploaded,
}: SkillPickerDialogProps) {
  const labels = compileCardLabels();
  const client = useClient();
  const [isUploadMode, setUploadMode] = useState(false);
  const leaveUploadMode = () => setUploadMode(false);
  const close = isUploadMode ? leaveUploadMode : picker.onCancel;

  const addButton = client && (
    <Button className="kx-halvet-bot__add-skill" onClick={() => setUploadMode(true)}>
      <PlusIcon />
      {labels.addSkill}
    </Button>
  );
  return (
    <Dialog
      open
      title={isUploadMode ? labels.skillUploadTitle : picker.title}
      className={classNames(
        'kx-context-picker kx-halvet-bot__skill-dialog',
        isUploadMode ? 'kx-halvet-bot__compile-skill-upload' : 'kx-halvet-bot__skill-picker',
      )}
      triggerRef={triggerRef}
      onClose={close}
    >
      {isUploadMode && client ? (
        <SkillUploadPanel
          client={client}
          requestOptions={requestOptions}
          onCancel={leaveUploadMode}
          onUploaded={(skillFile) => {
            leaveUploadMode();
            onUploaded(skillFile);
          }}
        />
      ) : (
        <ContextPickerContent {...picker} slots={{ footerStart: addButton, ...picker.slots }} />
      )}
    </Dialog>
  );
}
