import { textIn } from '@renderer/language/pick-text';
import { FieldRow } from '../import-frame';
import { CheckField, type FormSectionProps, ModeField, TextField } from './form-fields';

export function WebOptions({ values: { web }, language, onChange }: FormSectionProps) {
  const text = textIn(language);
  const change = (changes: Partial<typeof web>) => onChange({ web: { ...web, ...changes } });
  const isRecursive = web.mode === 'recursive';
  return (
    <>
      <ModeField
        label={text('网页抓取方式', 'Web Import Mode')}
        value={web.mode}
        options={[
          { value: 'auto', label: text('自动识别', 'Auto') },
          { value: 'single', label: text('单页', 'Single Page') },
          { value: 'recursive', label: text('递归抓取', 'Recursive') },
          { value: 'site', label: text('整站 / 订阅源', 'Site / Feed') },
        ]}
        onChange={(mode) => change({ mode })}
      />
      {(isRecursive || web.mode === 'site') && (
        <FieldRow>
          {isRecursive && (
            <TextField
              label={text('抓取深度', 'Crawl Depth')}
              placeholder="1"
              value={web.depth}
              onChange={(depth) => change({ depth })}
            />
          )}
          <TextField
            label={text('最大页面数', 'Max Pages')}
            placeholder="50"
            value={web.maxPages}
            onChange={(maxPages) => change({ maxPages })}
          />
          <TextField
            label={text('包含路径前缀', 'Include Paths')}
            placeholder="/docs, /zh/"
            value={web.includePaths}
            onChange={(includePaths) => change({ includePaths })}
          />
          <TextField
            label={text('排除路径前缀', 'Exclude Paths')}
            placeholder="/changelog, /archive"
            value={web.excludePaths}
            onChange={(excludePaths) => change({ excludePaths })}
          />
        </FieldRow>
      )}
      {isRecursive && (
        <FieldRow>
          <CheckField
            label={text('允许抓取外部链接', 'Allow external links')}
            value={web.allowExternalLinks}
            onChange={(allowExternalLinks) => change({ allowExternalLinks })}
          />
          <CheckField
            label={text('跳过下载链接', 'Skip download links')}
            value={web.skipDownloadLinks}
            onChange={(skipDownloadLinks) => change({ skipDownloadLinks })}
          />
        </FieldRow>
      )}
    </>
  );
}
