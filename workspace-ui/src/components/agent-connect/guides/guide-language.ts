/**
 * Fixes the two guide languages; a `Translated` text needs both.
 */
export type GuideLanguage = 'en' | 'zh';

export type Translated = Record<GuideLanguage, string>;
