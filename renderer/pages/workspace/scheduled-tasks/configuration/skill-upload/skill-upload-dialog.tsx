import './skill-upload-dialog.css';
import { SkillUploadForm } from '@workspace-ui/components/context-picker/compile/skill-upload/skill-upload-form';
import { Dialog } from '@workspace-ui/components/dialog/dialog';
import type { CompilePickerNode } from '@workspace-ui/server/compile-records';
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
  const form = useSkillUploadForm({ disabled, onUpload, onUploaded });
  const title = t('compile_skill_upload_title', {}, '上传 skill 文件');

  return (
    <Dialog open title={title} className="kx-compile-skill-upload" maskClosable={false} onClose={onCancel}>
      <SkillUploadForm
        texts={{
          title,
          back: t('compile_skill_upload_back', {}, '返回 Skill 选择器'),
          file: t('compile_skill_upload_file_label', {}, 'skill 文件'),
          directory: t('compile_skill_upload_directory', {}, '保存到目录'),
          defaultDirectory: t('compile_skill_upload_default_directory', {}, '默认 Skill 目录'),
          cancel: t('cancel', {}, '取消'),
          confirm: form.error && form.files ? t('retry', {}, '重试') : t('confirm', {}, '确定'),
        }}
        directories={directories}
        hasFile={form.files !== undefined}
        busy={form.isBusy}
        disabled={disabled}
        error={form.error}
        onSubmit={form.upload}
        onCancel={onCancel}
      >
        <SkillFilesField form={form} isLocked={disabled || form.isBusy} />
      </SkillUploadForm>
    </Dialog>
  );
}
