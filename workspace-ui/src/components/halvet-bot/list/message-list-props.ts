import type { HalvetBotProps } from '../halvet-bot-props';

export type BotMessageListProps = Pick<
  HalvetBotProps,
  | 'messages'
  | 'streaming'
  | 'listKey'
  | 'debugContext'
  | 'locale'
  | 'labels'
  | 'onOpenUri'
  | 'onCopy'
  | 'onMessageAction'
>;
