import { pickText } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';

/** Replaces an empty list that can't be read. The page's alert has the reason and a retry. */
export const UnreadList = ({ language }: { language: InterfaceLanguage }) => (
  <EmptyState
    illustration="search"
    title={pickText(language, '暂时无法读取，内容未知', "The contents can't be read now")}
  />
);
