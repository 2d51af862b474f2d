import { FolderIcon } from '@renderer/components/icons/line-icons';
import {
  ChosenSkillFile,
  SkillDropZone,
  takeFiles,
} from '@workspace-ui/components/context-picker/compile/skill-upload/skill-file-controls';
import { FileTreeFileIcon } from '@workspace-ui/components/file-tree/file-tree-file-icon';
import { Button } from 'antd';
import { useRef } from 'react';
import { useTranslate } from '../../frame/text-contexts';
import type { SkillUploadForm } from './use-skill-upload-form';

// React's types don't know this attribute.
const FOLDER_CHOOSER = { webkitdirectory: '' };

/** The choosers for a skill's file or folder, or what was chosen with them. */
export function SkillFilesField({ form, isLocked }: { form: SkillUploadForm; isLocked: boolean }) {
  const { t } = useTranslate();
  const folderChooser = useRef<HTMLInputElement>(null);
  const { files } = form;

  if (files) {
    const isFolder = Array.isArray(files);
    const name = isFolder ? (files[0]?.webkitRelativePath.split('/')[0] ?? '') : files.name;
    return (
      <ChosenSkillFile
        icon={isFolder ? <FolderIcon size={16} /> : <FileTreeFileIcon name={name} />}
        name={name}
        bytes={[files].flat().reduce((sum, file) => sum + file.size, 0)}
        status={form.isBusy ? t('halvetbot_compile_skill_upload_pending', {}, '上传中…') : undefined}
        removeLabel={t('remove', {}, '移除')}
        onRemove={() => form.choose(undefined)}
      />
    );
  }
  return (
    <div className="kx-compile-skill-upload__chooser">
      <SkillDropZone
        hint={t('compile_skill_upload_drop_hint', {}, '点击或拖拽 skill 文件到此处上传')}
        disabled={isLocked}
        onDrop={form.drop}
        onChoose={form.chooseSingle}
      />
      <Button type="link" size="small" disabled={isLocked} onClick={() => folderChooser.current?.click()}>
        {t('select_directory', {}, '选择目录')}
      </Button>
      <input
        ref={folderChooser}
        type="file"
        hidden
        {...FOLDER_CHOOSER}
        onChange={takeFiles(form.chooseFolder)}
      />
    </div>
  );
}
