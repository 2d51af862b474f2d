import './skill-upload-dialog.css';
import { BackIcon } from '@renderer/components/icons/line-icons';
import { Dialog } from '@workspace-ui/components/dialog/dialog';
import { FormField } from '@workspace-ui/components/fields/form-field';
import type { CompilePickerNode } from '@workspace-ui/server/compile-records';
import { Button, Select } from 'antd';
import { useId, useLayoutEffect, useRef, useState } from 'react';
import { useTranslate } from '../../frame/text-contexts';
import { SkillFilesField } from './skill-files-field';
import type { UploadSkill } from './use-skill-upload-action';
import { useSkillUploadForm } from './use-skill-upload-form';

interface SkillUploadDialogProps {
  /** Where the skill may be saved. Without any, the upload uses its default. */
  directories?: readonly string[];
  disabled?: boolean;
  onUpload: UploadSkill;
  onUploaded(skill: CompilePickerNode): void;
  onCancel(): void;
}

/** The picker's step for adding a skill from one file or one folder. */
export function SkillUploadDialog(props: SkillUploadDialogProps) {
  const { directories = [], disabled = false, onUpload, onUploaded, onCancel } = props;
  const { t } = useTranslate();
  const id = useId();
  const form = useSkillUploadForm({ disabled, onUpload, onUploaded });
  const [chosenDirectory, setDirectory] = useState('');
  const directory = directories.includes(chosenDirectory) ? chosenDirectory : (directories[0] ?? '');
  const isLocked = disabled || form.isBusy;
  const title = t('compile_skill_upload_title', {}, '上传 skill 文件');
  const options =
    directories.length > 0
      ? directories.map((uri) => ({ value: uri, label: uri }))
      : [{ value: '', label: t('compile_skill_upload_default_directory', {}, '默认 Skill 目录') }];

  // The chosen files replace the drop zone, which had the focus.
  const submitButton = useRef<HTMLButtonElement>(null);
  useLayoutEffect(() => {
    if (form.files) submitButton.current?.focus();
  }, [form.files]);

  return (
    <Dialog
      open
      title={title}
      className="kx-compile-skill-upload"
      maskClosable={false}
      onClose={form.isBusy ? undefined : onCancel}
    >
      <form
        aria-busy={form.isBusy}
        onSubmit={(event) => {
          event.preventDefault();
          form.upload(directory);
        }}
      >
        <header className="kx-compile-skill-upload__header">
          <Button
            type="text"
            size="small"
            aria-label={t('compile_skill_upload_back', {}, '返回 Skill 选择器')}
            icon={<BackIcon size={16} />}
            disabled={isLocked}
            onClick={onCancel}
          />
          <h2>{title}</h2>
        </header>
        <FormField
          id={`${id}-files`}
          label={t('compile_skill_upload_file_label', {}, 'skill 文件')}
          error={form.error}
          group
        >
          {() => <SkillFilesField form={form} isLocked={isLocked} />}
        </FormField>
        <FormField id={`${id}-directory`} label={t('compile_skill_upload_directory', {}, '保存到目录')}>
          {(control) => (
            <Select
              id={control.id}
              options={options}
              value={directory}
              disabled={isLocked || directories.length === 0}
              onChange={setDirectory}
            />
          )}
        </FormField>
        <footer className="kx-compile-skill-upload__buttons">
          <Button type="text" disabled={isLocked} onClick={onCancel}>
            {t('cancel', {}, '取消')}
          </Button>
          <Button
            ref={submitButton}
            type="primary"
            htmlType="submit"
            loading={form.isBusy}
            disabled={disabled || !form.files}
          >
            {form.error && form.files ? t('retry', {}, '重试') : t('confirm', {}, '确定')}
          </Button>
        </footer>
      </form>
    </Dialog>
  );
}
