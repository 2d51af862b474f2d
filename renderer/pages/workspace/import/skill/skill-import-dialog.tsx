import './skill-import-dialog.css';
import { useNotices } from '@renderer/components/actions/notices';
import { textIn } from '@renderer/language/pick-text';
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import type { SkillValidationResult } from '@shared/data-plane';
import type { InterfaceLanguage } from '@shared/preferences';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { Alert, Button, Input, Tag } from 'antd';
import { useRef, useState } from 'react';
import { RunFailures } from '../flow/import-report';
import { KeptImports } from '../flow/kept-imports';
import { type RepeatableForm, RepeatableImport } from '../flow/repeatable-import';
import { skillsRootUri } from '../flow/resource-roots';
import { useImportRequest } from '../flow/use-import-request';
import { useStartImport } from '../flow/use-start-import';
import type { ImportRunDialogProps } from '../import-dialog-props';
import { DialogButtons, DialogFields, FieldGroup } from '../import-frame';
import { createLocalUploadTranslate } from '../local/local-upload-texts';
import {
  formatLocalFileSize,
  LOCAL_UPLOAD_MAX_FILE_BYTES,
  validateLocalUploadFile,
} from '../local/validate-local-upload-file';
import { skillImportItem } from './install-skill';
import { isSkillArchive, readSkillText, type SkillContent } from './skill-content';

const skillImports = new KeptImports<SkillContent>('ended');

/** Publishes one skill, given as the text of a `SKILL.md` or as an archive. */
export function SkillImportDialog(props: ImportRunDialogProps) {
  const { targetKey, language, onClose } = props;
  return (
    <RepeatableImport imports={skillImports} importKey={targetKey} language={language} onClose={onClose}>
      {(form) => <SkillForm {...props} form={form} />}
    </RepeatableImport>
  );
}

interface SkillFormProps extends ImportRunDialogProps {
  form: RepeatableForm<SkillContent>;
}

function SkillForm({ form: { attempt, keep, closeButton }, ...props }: SkillFormProps) {
  const { language, userId, targetKey, onClose } = props;
  const text = textIn(language);
  const { toast } = useNotices();
  const startImport = useStartImport(props);
  const chooser = useRef<HTMLInputElement>(null);
  const earlier = attempt?.values ?? '';
  const [typed, setTyped] = useState(typeof earlier === 'string' ? earlier : '');
  const [file, setFile] = useState(typeof earlier === 'string' ? undefined : earlier);
  // Kept with its content, so a late response never vouches for what was typed since.
  const [validation, setValidation] = useState<{ content: SkillContent; result: SkillValidationResult }>();
  const validating = useImportRequest(text('校验失败', 'Validation failed'));
  const importing = useImportRequest(text('导入 Skill 失败', 'Failed to import Skill'));
  const content = file ?? typed.trim();
  const isArchive = isSkillArchive(content);

  async function validate(): Promise<void> {
    const data = await readSkillText(content);
    if (!data) {
      return toast(
        'warning',
        text('请上传 SKILL.md 文件或粘贴 Skill 内容', 'Please upload a SKILL.md file or paste Skill content'),
      );
    }
    const result = await DesktopApi.workbench.validateSkill(data);
    if (!result.ok) throw new Error(result.error);
    setValidation({ content, result });
  }

  async function submit(): Promise<void> {
    if (!content) {
      return toast(
        'warning',
        text('请上传 Skill 文件或输入 SKILL.md 内容', 'Please upload a Skill file or enter SKILL.md content'),
      );
    }
    const skillsRoot = skillsRootUri(userId);
    const item = await skillImportItem(content, { skillsRoot, targetKey, language });
    const run = startImport({
      import_kind: 'skill',
      items: [item],
      target: skillsRoot,
      repeated: attempt?.run,
    });
    keep({ run, values: file ?? typed });
    const { items } = await run.ended;
    if (items.every(({ status }) => status === 'done')) onClose();
  }

  function choose(chosen: File | undefined): void {
    const problem =
      chosen &&
      validateLocalUploadFile(
        chosen,
        LOCAL_UPLOAD_MAX_FILE_BYTES,
        formatLocalFileSize,
        createLocalUploadTranslate(language),
      );
    if (problem) toast('error', `${chosen.name}${text('：', ': ')}${problem}`);
    else setFile(chosen);
  }

  const label = text(
    '上传 SKILL.md / Skill 压缩包，或直接粘贴内容',
    'Upload SKILL.md / Skill archive, or paste content directly',
  );
  const skeleton = [
    '---',
    'name: my-skill',
    text(
      'description: 描述该技能的触发条件与步骤',
      'description: Describe when to trigger this skill and its steps',
    ),
    '---',
    '',
    text('# 技能说明', '# Skill Instructions'),
  ];
  const fileControls = (
    <>
      {file && (
        <Tag
          className="kx-skill-file"
          closable={!importing.busy}
          title={file.name}
          onClose={() => setFile(undefined)}
        >
          <span className="kx-import__line">{file.name}</span>
        </Tag>
      )}
      <Button size="small" disabled={importing.busy} onClick={() => chooser.current?.click()}>
        {file ? text('更换文件', 'Change File') : text('选择文件', 'Select File')}
      </Button>
    </>
  );

  return (
    <>
      <DialogFields>
        <FieldGroup label={label} actions={fileControls}>
          <Input.TextArea
            aria-label={label}
            autoSize={{ minRows: 6, maxRows: 10 }}
            placeholder={skeleton.join('\n')}
            spellCheck={false}
            disabled={file !== undefined}
            readOnly={importing.busy}
            value={typed}
            onChange={(event) => setTyped(event.target.value)}
          />
        </FieldGroup>
        {attempt && <RunFailures run={attempt.run} language={language} />}
        {validation?.content === content && (
          <Alert
            showIcon
            type={validation.result.valid ? 'success' : 'error'}
            title={validationText(validation.result, language)}
          />
        )}
      </DialogFields>
      <input
        ref={chooser}
        hidden
        type="file"
        accept=".md,.zip,.tar,.gz"
        onChange={({ target }) => {
          choose(target.files?.[0]);
          target.value = '';
        }}
      />
      <DialogButtons>
        {closeButton}
        <Tooltip
          content={
            isArchive
              ? text(
                  '压缩包将在导入时由服务端自动解包校验',
                  'Archives are unpacked and validated by the server during import',
                )
              : undefined
          }
        >
          {/* A disabled button fires no pointer events for the tooltip. */}
          <span>
            <Button disabled={isArchive} loading={validating.busy} onClick={() => validating.run(validate)}>
              {text('校验格式', 'Validate Format')}
            </Button>
          </span>
        </Tooltip>
        <Button type="primary" loading={importing.busy} onClick={() => importing.run(submit)}>
          {text('导入 Skill', 'Import Skill')}
        </Button>
      </DialogButtons>
    </>
  );
}

function validationText(
  { valid, errors, warnings }: SkillValidationResult,
  language: InterfaceLanguage,
): string {
  const text = textIn(language);
  if (!valid) return text(`校验未通过：${errors.join('；')}`, `Validation failed: ${errors.join('; ')}`);
  if (warnings.length === 0)
    return text('Skill 格式校验通过，可以直接导入', 'Skill format is valid and ready to import');
  return text(
    `校验通过（提示：${warnings.join('；')}）`,
    `Validation passed (warnings: ${warnings.join('; ')})`,
  );
}
