import { pickText } from '@renderer/language/pick-text';
import type { TurnOrder } from '@renderer/pages/activity/lanes/turn-order';
import type { InterfaceLanguage } from '@shared/preferences';

export function turnOrderCopy(
  order: TurnOrder,
  language: InterfaceLanguage,
): { label: string; tooltip: string } {
  return order === 'newest-first'
    ? {
        label: pickText(language, '最新在前', 'Newest first'),
        tooltip: pickText(
          language,
          '当前按轮次倒序展示（最新置顶，单轮内保持正序），点击切换为最早在前',
          'Showing newest turns first (chronological within each turn). Click to switch to oldest first.',
        ),
      }
    : {
        label: pickText(language, '最早在前', 'Oldest first'),
        tooltip: pickText(
          language,
          '当前按轮次正序展示（从第 1 轮开始），点击切换为最新在前',
          'Showing oldest turns first (starting from Turn 1). Click to switch to newest first.',
        ),
      };
}
