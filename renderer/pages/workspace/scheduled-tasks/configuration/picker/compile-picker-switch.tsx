import type { CompilePickerNode } from '@workspace-ui/server/compile-records';
import { useState } from 'react';
import type { CompileSourceDirectoryPolicy } from '../policy/source-directory-policy';
import { useSourceDirectoryPolicy } from '../policy/use-source-directory-policy';
import { withPath } from '../selection/compile-picker-node';
import { selectionKey } from '../selection/selection-rules';
import { resolveHomeAlias } from '../selection/user-root';
import { SkillUploadDialog } from '../skill-upload/skill-upload-dialog';
import type { UploadSkill } from '../skill-upload/use-skill-upload-action';
import { CompilePicker } from './compile-picker';
import type { CompilePickerProps } from './compile-picker-props';

interface CompilePickerSwitchProps extends Omit<CompilePickerProps, 'onAddSkill'> {
  /** Applies to sources only. */
  sourceDirectoryPolicy?: CompileSourceDirectoryPolicy;
  skillUploadDirectories?: readonly string[];
  onUploadSkill?: UploadSkill;
}

/** The picker with the member's policy applied, or its step for uploading a skill. Mount it for each opening. */
export function CompilePickerSwitch({
  sourceDirectoryPolicy,
  skillUploadDirectories,
  onUploadSkill,
  ...picker
}: CompilePickerSwitchProps) {
  const { mode, value, onConfirm, onSelectionChange } = picker;
  const tree = useSourceDirectoryPolicy(picker.tree, mode === 'sources' ? sourceDirectoryPolicy : undefined);

  // In another member's task, "~" stands for that member's root, which the tree doesn't list.
  const home = picker.preserveUnverifiedSources ? undefined : tree.userRoot;
  // The tree lists the user's directories under their id. The host gets its own spelling back.
  const listedPath = (item: CompilePickerNode) => resolveHomeAlias(item.canonicalPath, home);
  const toListed = (item: CompilePickerNode) => withPath(item, listedPath(item));
  const toHost = (item: CompilePickerNode) => {
    const own = value.find((each) => listedPath(each) === selectionKey(item));
    return own ? withPath(item, own.canonicalPath) : item;
  };

  // The picker is unmounted during the upload step, and comes back with this selection.
  const [selection, setSelection] = useState(() => value.map(toListed));
  const [isUploadStep, setUploadStep] = useState(false);
  const select = (items: CompilePickerNode[]) => {
    setSelection(items);
    onSelectionChange?.(items.map(toHost));
  };

  if (isUploadStep && onUploadSkill) {
    return (
      <SkillUploadDialog
        // A late result of a step that has been disabled must not count.
        key={String(picker.disabled)}
        directories={skillUploadDirectories}
        disabled={picker.disabled}
        onUpload={onUploadSkill}
        onCancel={() => setUploadStep(false)}
        onUploaded={(skill) => {
          select([toListed(skill)]);
          picker.onQueryChange('');
          setUploadStep(false);
        }}
      />
    );
  }
  return (
    <CompilePicker
      {...picker}
      tree={tree}
      value={selection}
      onSelectionChange={select}
      onConfirm={(items, unchanged) => onConfirm(items.map(toHost), unchanged)}
      onAddSkill={onUploadSkill && (() => setUploadStep(true))}
    />
  );
}
