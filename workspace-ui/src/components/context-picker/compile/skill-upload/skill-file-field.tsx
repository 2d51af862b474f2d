import { FileTypeIcon } from '@workspace-ui/icons/file-type-icon';
import { compileCardLabels } from '../compile-card-labels';
import { ChosenSkillFile, SkillDropZone } from './skill-file-controls';

interface SkillFileFieldProps {
  file: File | undefined;
  busy: boolean;
  /** Called with no files to remove the chosen one. */
  onChoose(files: File[]): void;
}

/** A drop zone, or the file that was chosen in it. */
export function SkillFileField({ file, busy, onChoose }: SkillFileFieldProps) {
  const labels = compileCardLabels();
  return file ? (
    <ChosenSkillFile
      icon={FileTypeIcon(file.name, { size: 20 })}
      name={file.name}
      bytes={file.size}
      status={busy ? labels.skillFileUploading : undefined}
      removeLabel={labels.removeSkillFile}
      onRemove={() => onChoose([])}
    />
  ) : (
    <SkillDropZone
      hint={labels.chooseSkillFile}
      accept=".md"
      onDrop={({ files }) => onChoose([...files])}
      onChoose={onChoose}
    />
  );
}
