import './save-to-directory-picker.css';
import { FolderIcon } from '@renderer/components/icons/line-icons';
import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { Button } from 'antd';
import { useState } from 'react';
import {
  normalizeTargetDirectory,
  personalResourcesRoot,
  SHARED_RESOURCES_ROOT,
} from '../flow/resource-roots';
import { FieldGroup, useFilledField } from '../import-frame';
import { DirectoryDialog } from './directory-dialog';
import { ScopeTag, scopeLabel, TARGET_SCOPES } from './scope-tag';

interface SaveToDirectoryPickerProps {
  value: string;
  userId?: string;
  label?: string;
  isDisabled?: boolean;
  language: InterfaceLanguage;
  /** Receives a normalised target directory. */
  onChange(target: string): void;
}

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
  const [initialTarget] = useState(target);
  useFilledField(target !== initialTarget);
  const currentScope = target.startsWith(SHARED_RESOURCES_ROOT) ? 'shared' : 'personal';

  return (
    <FieldGroup
      label={label ?? text('保存到 Quorindale 目录', 'Save to Quorindale directory')}
      actions={TARGET_SCOPES.map((scope) => (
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
