import { pickText } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';

/** Replaces an empty list of which something can't be read. The page's alert has the reason and a retry. */
export const UnreadList = ({ language }: { language: InterfaceLanguage }) => (
  <EmptyState
    illustration="search"
    title={pickText(
      language,
      '有内容暂时无法读取，此列表可能不全',
      'Not everything can be read now, so this list may be incomplete',
    )}
  />
);
