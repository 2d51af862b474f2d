/*
 * Resolves the long-text option, which may be a boolean or an object, into settings with defaults,
 * and derives a tag's label from them.
 */
import { collapseWhiteSpace } from '@shared/collapse-white-space';
import type { LongTextPasteConfig, TagConfigs } from './tag-config';

export type LongTextSettings = ReturnType<typeof longTextSettings>;

export function longTextSettings({ longTextPasteConfig }: TagConfigs) {
  const config: LongTextPasteConfig = typeof longTextPasteConfig === 'object' ? longTextPasteConfig : {};
  const { maxLength = 5000, previewLength = 5000, summaryLength = 40 } = config;
  return { ...config, maxLength, previewLength, summaryLength };
}

export function longTextLabel(text: string, { getLabel, summaryLength }: LongTextSettings): string {
  if (getLabel) return getLabel(text);
  const line = collapseWhiteSpace(text);
  // With a limit of 40, a line of 41 characters becomes its first 40 and an ellipsis.
  return line.length > summaryLength ? `${line.slice(0, summaryLength)}…` : line;
}
