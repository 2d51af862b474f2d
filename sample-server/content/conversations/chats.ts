/** A chat of the team's managed harness: the requests and what the harness did. */
export interface Chat {
  id: string;
  type: 'p2p' | 'group' | 'doc_comment';
  /**
   * Null in the direct chat and the document comment below; only the group has a name.
   */
  name: string | null;
  source: string;
  /**
   * Oldest first, so `hoursAgo` falls from one message to the next.
   */
  messages: ChatMessage[];
}

export interface ChatMessage {
  from: string;
  text: string;
  /**
   * Fractions are allowed: 0.05 is three minutes ago.
   */
  hoursAgo: number;
  /** One entry per message. Absent when the harness stayed silent or delegated the work. */
  replies?: string[];
  /**
   * Paths in the same form as a lesson's `file`, without the address prefix that `find` adds.
   */
  recalled?: string[];
  calls?: ChatCall[];
  /** The work delegated to a background task. */
  task?: string;
  /**
   * The reason for giving no answer, which stands in place of `replies`.
   */
  silent?: string;
  /** True while the harness is still working on it. */
  open?: boolean;
}

export interface ChatCall {
  tool: string;
  input: Record<string, string | number>;
  output: string;
  seconds: number;
}

/** The harness periodically closes an epoch and uploads it to the server. */
export interface Epoch {
  number: number;
  /**
   * Where one epoch ends the next begins: epoch 6 ended 70 hours ago and epoch 7 ended 22 hours
   * ago, so a message from 46 hours ago falls into epoch 7.
   */
  endedHoursAgo: number;
  /**
   * `before` holds the earlier text of a file that the epoch changed, and is left out where no
   * earlier text is given.
   */
  lessons: { file: string; before?: string }[];
}

/**
 * Oldest first, with numbers that rise by one. The last entry ends at the present and has no
 * lessons yet.
 */
export const EPOCHS: Epoch[] = [
  { number: 6, endedHoursAgo: 70, lessons: [{ file: 'events/rook-island.md' }] },
  {
    number: 7,
    endedHoursAgo: 22,
    lessons: [
      { file: 'entities/harbour-bank.md', before: '# Harbour Bank\n\nOur payment gateway.' },
      { file: 'patterns/两步迁移.md' },
    ],
  },
  { number: 8, endedHoursAgo: 0, lessons: [] },
];

/**
 * Epoch 7 becomes `hollowmere-harbour-epoch-7`, so an epoch's number must stay unique and
 * unchanged for its session to be found again.
 */
export const epochSessionId = (number: number) => `hollowmere-harbour-epoch-${number}`;

/**
 * Builds a search call with exactly one hit. The kind shown in the output is the first part of the
 * path: `entities/gate-reader.md` is listed as `entities`.
 */
const find = (query: string, file: string, score: number, text: string): ChatCall => ({
  tool: 'quorindale_find',
  input: { query, limit: 5 },
  output: `Found 1 item\n- [${file.split('/')[0]}, score=${score}] halvet://~/memories/${file}\n  ${text}`,
  seconds: 0.4,
});

/**
 * Each message has exactly one outcome: `replies`, `silent`, `task` or `open`. Keep to that when
 * adding one, as the fields exclude each other in meaning but the type does not enforce it.
 */
export const CHATS: Chat[] = [
  {
    id: 'oc_7d41f0c2b95e',
    type: 'group',
    name: '值班群',
    source: 'skiv',
    messages: [
      {
        from: '何小满',
        text: '鸦岛今天第一次开船，有人问能不能带自行车。',
        hoursAgo: 96,
        replies: ['可以，每班 12 个架子，半价。'],
        recalled: ['events/rook-island.md'],
      },
      {
        from: 'Jonas Okafor',
        text: 'Which pier office do I call about the broken lamp at pier 2?',
        hoursAgo: 46,
        replies: ['Pier 2 is 8002, until 21:00.', 'I left a note for the morning crew as well.'],
        calls: [
          find('pier 2 office', 'entities/gate-reader.md', 0.71, 'Gates and their piers.'),
          {
            tool: 'send_message',
            input: { text: 'Lamp at pier 2 is broken', chat: 'morning crew' },
            output: 'sent',
            seconds: 0.2,
          },
        ],
      },
      { from: '陈思齐', text: '大家午饭吃什么？', hoursAgo: 44, silent: '与工作无关的闲聊' },
      {
        from: '何小满',
        text: '帮我把上周所有退款整理成一张表，按航线分。',
        hoursAgo: 4.5,
        task: '整理上周退款',
      },
    ],
  },
  {
    id: 'oc_19ac55e07b3d',
    type: 'p2p',
    name: null,
    source: 'skiv',
    messages: [
      {
        from: '林越',
        text: '银行说沙箱每周一重置，记一下。',
        hoursAgo: 26,
        replies: ['记下了：Harbour Bank 的沙箱每周一重置。'],
        calls: [
          {
            tool: 'quorindale_remember',
            input: { topic: 'harbour-bank', content: '沙箱每周一重置' },
            output: 'Stored 1 message(s) and committed for memory extraction.',
            seconds: 1.3,
          },
        ],
      },
      {
        from: '林越',
        text: '今晚能发布吗？',
        hoursAgo: 2.4,
        replies: ['不建议：02:30 开始结算。明天 10:00 之后可以。'],
        recalled: ['preferences/发布时间.md'],
        calls: [find('发布时间', 'preferences/发布时间.md', 0.88, '工作日 10:00–16:00 发布，周五不发布。')],
      },
      { from: '林越', text: '那明早帮我看一眼结算有没有跑完。', hoursAgo: 0.05, open: true },
    ],
  },
  {
    id: 'doc_refund_window',
    type: 'doc_comment',
    name: null,
    source: 'docs',
    messages: [
      {
        from: 'Mara Lindholm',
        text: 'Is 30 minutes what the support handbook says?',
        hoursAgo: 51,
        replies: ['Yes. The wiki says 15, that conflict is still open.'],
        calls: [
          {
            tool: 'quorindale_read',
            input: { uri: 'halvet://resources/wiki/支付回调.md' },
            output: '开船前 15 分钟内不再接受退款。',
            seconds: 0.1,
          },
        ],
      },
    ],
  },
];
