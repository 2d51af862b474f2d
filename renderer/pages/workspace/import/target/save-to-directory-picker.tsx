import './save-to-directory-picker.css';
import { FolderIcon } from '@renderer/components/icons/line-icons';
import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { trimResourceUri } from '@ui-base/resource-uri/halvet-uri';
import { Button } from 'antd';
import { useState } from 'react';
import {
  normalizeTargetDirectory,
  personalResourcesRoot,
  SHARED_RESOURCES_ROOT,
} from '../flow/resource-roots';
import { DialogButtons, FieldGroup, ImportFrame } from '../import-frame';
import { DirectoryTree } from './directory-tree';
import { ScopeTag, scopeLabel, type TargetScope } from './scope-tag';
import { useDirectoryTree } from './use-directory-tree';

interface SaveToDirectoryPickerProps {
  value: string;
  userId?: string;
  label?: string;
  isDisabled?: boolean;
  language: InterfaceLanguage;
  /** Receives a normalised target directory. */
  onChange(target: string): void;
}

const SCOPES: TargetScope[] = ['shared', 'personal'];

/** The target field of the import dialogs: one click for either root, or a tree for any directory below them. */
export function SaveToDirectoryPicker({
  value,
  userId,
  label,
  isDisabled,
  language,
  onChange,
}: SaveToDirectoryPickerProps) {
  const text = textIn(language);
  const [isBrowsing, setBrowsing] = useState(false);
  const roots = { shared: SHARED_RESOURCES_ROOT, personal: personalResourcesRoot(userId) };
  const target = normalizeTargetDirectory(value);
  const currentScope = target.startsWith(SHARED_RESOURCES_ROOT) ? 'shared' : 'personal';

  return (
    <FieldGroup
      label={label ?? text('保存到 Quorindale 目录', 'Save to Quorindale directory')}
      actions={SCOPES.map((scope) => (
        <Button
          key={scope}
          size="small"
          color={scope === currentScope ? 'primary' : 'default'}
          variant={scope === currentScope ? 'filled' : 'text'}
          aria-pressed={scope === currentScope}
          disabled={isDisabled}
          onClick={() => onChange(roots[scope])}
        >
          {scopeLabel(scope, language)}
        </Button>
      ))}
    >
      <Button
        block
        size="large"
        className="kx-target-button"
        disabled={isDisabled}
        onClick={() => setBrowsing(true)}
      >
        <FolderIcon size={16} />
        <ScopeTag scope={currentScope} language={language} />
        <span className="kx-import__line" title={target}>
          {target}
        </span>
        <span className="kx-target-button__action">{text('浏览目录', 'Browse')}</span>
      </Button>
      {isBrowsing && (
        <DirectoryDialog
          roots={roots}
          target={target}
          language={language}
          onChange={onChange}
          onClose={() => setBrowsing(false)}
        />
      )}
    </FieldGroup>
  );
}

interface DirectoryDialogProps extends Pick<SaveToDirectoryPickerProps, 'language' | 'onChange'> {
  roots: Record<TargetScope, string>;
  target: string;
  onClose(): void;
}

function DirectoryDialog({ roots, target, language, onChange, onClose }: DirectoryDialogProps) {
  const text = textIn(language);
  const rootTags = Object.fromEntries(
    SCOPES.map((scope) => [
      trimResourceUri(roots[scope]),
      <ScopeTag key={scope} scope={scope} language={language} />,
    ]),
  );
  const tree = useDirectoryTree(Object.keys(rootTags), target, language);
  const confirm = () => {
    onChange(normalizeTargetDirectory(tree.state.selectedUri));
    onClose();
  };
  return (
    <ImportFrame
      title={text('选择 Quorindale 目标目录', 'Select Target Quorindale Directory')}
      width={640}
      onClose={onClose}
    >
      <DirectoryTree tree={tree} rootTags={rootTags} language={language} />
      <DialogButtons>
        <Button type="text" onClick={onClose}>
          {text('取消', 'Cancel')}
        </Button>
        <Button type="primary" onClick={confirm}>
          {text('确定', 'OK')}
        </Button>
      </DialogButtons>
    </ImportFrame>
  );
}
