import { useUiLocale } from '@ui-base/language/locale-context';
import type { UiLocale } from '@ui-base/language/ui-language';
import { DATE_TIME_FIELDS } from '@ui-base/text/format-date-time';
import type { ReactNode } from 'react';
import { isAiGeneratedPath } from '../reading/is-ai-generated-path';
import type { FileBrowserState } from '../state/file-browser-state';
import type { BrowserPreviewSlots } from '../state/preview-slots';
import type { BrowserTexts } from '../texts/browser-labels';

interface PreviewMetaProps {
  characterCount?: number;
  /** In ISO 8601. */
  updatedAt?: string;
  aiGenerated: boolean;
  modelNotice?: string;
  extraMeta?: ReactNode;
  text: BrowserTexts;
}

const RESOURCE_URI = /^halvet:\/\/(?:(?:users?\/[^/]+|~)\/)?resources?(?:\/|$)/i;

/** Returns the footer of the current node, or nothing while it loads or when there is nothing to say. */
export function previewFooterMeta(
  { preview }: FileBrowserState,
  text: BrowserTexts,
  renderFooterMeta: BrowserPreviewSlots['renderFooterMeta'],
): ReactNode {
  const { tab, characterCount, updatedAt, expiresAt } = preview;
  if (!tab || tab.loading) return undefined;
  const { key: uri, kind } = tab;
  const aiGenerated =
    kind === 'directory' ? preview.hasDirectorySummary : isAiGeneratedPath(uri, preview.isCompileOutput);
  const modelNotice = RESOURCE_URI.test(uri) ? text.previewModelNotice : undefined;
  const extraMeta = renderFooterMeta?.({ uri, kind, expiresAt });
  if (characterCount === undefined && !updatedAt && !aiGenerated && !modelNotice && !extraMeta)
    return undefined;
  return (
    <PreviewMeta
      characterCount={characterCount}
      updatedAt={updatedAt}
      aiGenerated={aiGenerated}
      modelNotice={modelNotice}
      extraMeta={extraMeta}
      text={text}
    />
  );
}

function PreviewMeta({
  characterCount,
  updatedAt,
  aiGenerated,
  modelNotice,
  extraMeta,
  text,
}: PreviewMetaProps) {
  const locale = useUiLocale();
  const count = characterCount === undefined ? undefined : text.formatCharacterCount(characterCount);
  const aiLabel = aiGenerated ? text.previewAiGenerated : '';
  return (
    <>
      <span className="kx-file-browser__preview-meta">
        {count && <span>{count}</span>}
        {updatedAt && (
          <time dateTime={updatedAt}>{text.formatPreviewUpdatedAt(formatTime(updatedAt, locale))}</time>
        )}
        {extraMeta && <span className="kx-file-browser__preview-extra-meta">{extraMeta}</span>}
        {aiLabel && <span>{aiLabel}</span>}
      </span>
      {modelNotice && <span className="kx-file-browser__preview-model">{modelNotice}</span>}
    </>
  );
}

function formatTime(iso: string, locale: UiLocale): string {
  const text = new Date(iso).toLocaleString(locale, DATE_TIME_FIELDS);
  return locale === 'zh-CN' ? text.replaceAll('/', '-') : text;
}
