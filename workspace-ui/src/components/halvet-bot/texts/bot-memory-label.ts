/*
 * Picks the label by whether the long-term memory is already extracted.
 */
import { translate } from '@workspace-ui/i18n/translate';

export function botMemoryLabel(done: boolean): string {
  return done
    ? translate('halvet_bot_memory_extracted', '已抽取长期记忆')
    : translate('halvet_bot_extract_memory', '抽取长期记忆');
}
