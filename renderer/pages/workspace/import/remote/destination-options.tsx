import { textIn } from '@renderer/language/pick-text';
import { SaveToDirectoryPicker } from '../target/save-to-directory-picker';
import { type FormSectionProps, ModeField, TextField } from './form-fields';
import { remoteKindCapabilities } from './remote-resource-kind';

export function DestinationOptions({
  values,
  language,
  userId,
  onChange,
}: FormSectionProps & { userId?: string }) {
  const text = textIn(language);
  const { resourceType, destinationMode, targetUri } = values;
  const changeTarget = (uri: string) => onChange({ targetUri: uri });
  if (remoteKindCapabilities(resourceType).exactDestination) {
    return (
      <TextField
        label={text('精确目标 URI（必填）', 'Exact Target URI (Required)')}
        placeholder="halvet://resources/my-pylo-dataset"
        value={targetUri}
        onChange={changeTarget}
      />
    );
  }
  const exactLabel = text('精确位置', 'Exact URI');
  return (
    <>
      <ModeField
        label={text('保存方式', 'Destination Mode')}
        value={destinationMode}
        options={[
          { value: 'parent', label: text('父目录', 'Parent Directory') },
          { value: 'to', label: exactLabel },
        ]}
        onChange={(mode) => onChange({ destinationMode: mode })}
      />
      {destinationMode === 'parent' ? (
        <SaveToDirectoryPicker
          value={targetUri}
          userId={userId}
          language={language}
          onChange={changeTarget}
        />
      ) : (
        <TextField
          label={exactLabel}
          placeholder="halvet://resources/my-resource"
          value={targetUri}
          onChange={changeTarget}
        />
      )}
    </>
  );
}
