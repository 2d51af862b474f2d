import './advanced-options.css';
import { ChevronIcon } from '@renderer/components/icons/line-icons';
import { textIn } from '@renderer/language/pick-text';
import { Input } from 'antd';
import { FieldGroup, FieldRow } from '../import-frame';
import { CheckField, Choice, type FormSectionProps, SelectField, TextField } from './form-fields';
import { remoteKindCapabilities } from './remote-resource-kind';

export function AdvancedOptions({ values, language, onChange }: FormSectionProps) {
  const text = textIn(language);
  const { nativeOptions } = remoteKindCapabilities(values.resourceType);
  return (
    <details className="kx-advanced-options">
      <summary>
        <ChevronIcon size={12} />
        {text('高级选项', 'Advanced Options')}
      </summary>
      <div className="kx-import__box">
        <FieldRow>
          <CheckField
            label={text('自动创建父目录', 'Create parent directory')}
            value={values.createParent}
            onChange={(createParent) => onChange({ createParent })}
          />
          {nativeOptions && (
            <>
              <CheckField
                label={text('严格模式', 'Strict mode')}
                value={values.strict}
                onChange={(strict) => onChange({ strict })}
              />
              <CheckField
                label={text('直接上传媒体文件', 'Upload media directly')}
                value={values.directlyUploadMedia}
                onChange={(directlyUploadMedia) => onChange({ directlyUploadMedia })}
              />
            </>
          )}
        </FieldRow>
        {nativeOptions && <NativeOptions values={values} language={language} onChange={onChange} />}
        <FieldRow>
          <TextField
            label={text('添加原因', 'Reason')}
            placeholder={text('可选备注', 'Optional note')}
            value={values.reason}
            onChange={(reason) => onChange({ reason })}
          />
          {nativeOptions && (
            <TextField
              label={text('处理指令', 'Instruction')}
              placeholder={text('针对该资源的处理提示', 'Special instruction')}
              value={values.instruction}
              onChange={(instruction) => onChange({ instruction })}
            />
          )}
        </FieldRow>
      </div>
    </details>
  );
}

function NativeOptions({ values, language, onChange }: FormSectionProps) {
  const text = textIn(language);
  const tagsLabel = text('检索标签', 'Search Tags');
  return (
    <>
      <FieldRow>
        <SelectField
          label={text('处理模式', 'Processing Mode')}
          value={values.processingMode}
          options={[
            { value: 'semantic_and_vectors', label: text('语义理解并生成向量', 'Semantic + Vectors') },
            { value: 'vectors_only', label: text('仅生成向量', 'Vectors Only') },
          ]}
          onChange={(processingMode) => onChange({ processingMode })}
        />
        <SelectField
          label={text('解析布局', 'Parse Layout')}
          value={values.parseMode}
          options={[
            { value: 'default', label: text('默认拆分', 'Default Split') },
            { value: 'no_split', label: text('单 Markdown 正文', 'Single Markdown') },
          ]}
          onChange={(parseMode) => onChange({ parseMode })}
        />
      </FieldRow>
      <FieldRow>
        <TextField
          label={text('资源名称', 'Source Name')}
          placeholder={text('可选，覆盖自动识别名称', 'Optional override')}
          value={values.sourceName}
          onChange={(sourceName) => onChange({ sourceName })}
        />
        <FieldGroup label={tagsLabel}>
          <FieldRow>
            <Input
              aria-label={tagsLabel}
              placeholder="team=docs, env=prod"
              value={values.tags}
              onChange={(event) => onChange({ tags: event.target.value })}
            />
            <Choice
              label={tagsLabel}
              value={values.tagMode}
              options={[
                { value: 'replace', label: text('替换', 'Replace') },
                { value: 'append', label: text('追加', 'Append') },
                { value: 'clear', label: text('清空', 'Clear') },
              ]}
              onChange={(tagMode) => onChange({ tagMode })}
            />
          </FieldRow>
        </FieldGroup>
      </FieldRow>
      <FieldRow>
        <TextField
          label={text('忽略目录', 'Ignore Dirs')}
          placeholder="node_modules, .git"
          value={values.ignoreDirs}
          onChange={(ignoreDirs) => onChange({ ignoreDirs })}
        />
        <TextField
          label={text('包含模式', 'Include')}
          placeholder="*.md, *.py"
          value={values.include}
          onChange={(include) => onChange({ include })}
        />
        <TextField
          label={text('排除模式', 'Exclude')}
          placeholder="*.log, *.tmp"
          value={values.exclude}
          onChange={(exclude) => onChange({ exclude })}
        />
      </FieldRow>
    </>
  );
}
