import { countOf } from '@renderer/language/count-of';
import { pickText } from '@renderer/language/pick-text';
import type { LeftOutTurns } from '@shared/held-state';
import type { InterfaceLanguage } from '@shared/preferences';

/** Says how much of a session was never sent. Empty if all of it was. */
export function leftOutText(leftOut: LeftOutTurns | undefined, language: InterfaceLanguage): string {
  if (!leftOut) return '';
  const { count, isMinimum } = leftOut;
  if (count === 0) return pickText(language, '较早的部分对话未发送', 'some older turns not sent');
  return pickText(
    language,
    `较早${isMinimum ? '至少' : ''} ${count} 轮未发送`,
    `${isMinimum ? 'at least ' : ''}${countOf(count, 'older turn')} not sent`,
  );
}
