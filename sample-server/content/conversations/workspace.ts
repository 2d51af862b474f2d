import { conversationsWith, read } from './conversation';

/** Conversations with the server's own bot in the workspace. */
export const workspaceConversations = conversationsWith('workspace', [
  {
    title: '退款规则对比',
    hoursAgo: 7.5,
    captured: true,
    turns: [
      {
        prompt: 'Wiki 和手册里的退款窗口为什么不一样？',
        reply:
          '两处来源不同：\n\n| 来源 | 窗口 |\n| --- | --- |\n| [Wiki](halvet://resources/wiki/支付回调.md) | 15 分钟 |\n| [limits.yaml](halvet://resources/payments-api/limits.yaml) | 30 分钟 |\n\n目前生效的是 30 分钟，周三的例会会决定是否改动。',
        recalled: ['halvet://resources/wiki/支付回调.md', 'halvet://resources/payments-api/limits.yaml'],
      },
      {
        prompt: '谁来决定？',
        reply: '陈思齐。会议记录在 [周三例会](halvet://~/resources/notes/周三例会.md)。',
      },
    ],
  },
  {
    title: 'How long may a gate stay offline?',
    hoursAgo: 53,
    captured: true,
    turns: [
      {
        prompt: 'How long may a gate stay offline, and why that long?',
        reply:
          'Twenty minutes. The densest timetable has a boat every 45 minutes, and after 20 minutes half of the next boat is sold:\n\n```go\nconst offlineGrace = 20 * time.Minute\n```',
        tools: [read('halvet://resources/design-notes/检票机离线策略.md', '20 lines')],
      },
    ],
  },
]);
