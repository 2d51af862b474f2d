/*
 * Reconstructs what a file said before, from two sources: edits undone one after another on the
 * newest text, and the former texts that conversations record with their lessons. earlierVersions
 * joins both under the file's address. Edited files have no full copies of their old texts, so
 * CHANGES must keep matching the text that is passed in.
 */
import { CONVERSATIONS } from './conversations';
import { addressOf, serverSessionId } from './conversations/conversation';

interface Version {
  content: string;
  message: string;
}

/** A file's earlier versions, newest first, each expressed as edits to the version after it. */
type Changes = [message: string, changes: [now: string, before: string][]];

const CHANGES: Record<string, Changes[]> = {
  'halvet://resources/wiki/支付回调.md': [
    ['compile wiki: refunds', [['开船前 15 分钟内不再接受退款', '开船前 30 分钟内不再接受退款']]],
    [
      'compile wiki: settlement',
      [
        [
          '从 400 ms 开始重试，每次加倍，带 20% 抖动。总时长不超过 30 秒，`4xx` 不重试。',
          '失败后最多重试三次。',
        ],
        ['\n## 退款\n\n开船前 30 分钟内不再接受退款。逾期由客服逐单处理。\n', ''],
      ],
    ],
    [
      'compile wiki: first version',
      [['\n## 结算\n\n结算服务每天 02:00 开始运行，每秒最多 50 次调用。\n', '']],
    ],
  ],
  'halvet://resources/payments-api/limits.yaml': [
    ['Retry budget instead of three tries', [['    total_ms: 30000\n', '    tries: 3\n']]],
  ],
};

/** Returns a file's earlier versions, oldest first. Most files have none. */
export function earlierVersions(address: string, text: string): Version[] | undefined {
  const versions = [...rewound(address, text), ...beforeLessons(address)];
  return versions.length > 0 ? versions : undefined;
}

function rewound(address: string, text: string): Version[] {
  // Conflicts were only found in the newest version.
  let content = text.replace(/\n<!-- QUORINDALE_WIKI_BODY_SEPARATOR[\s\S]*$/, '\n');
  return (CHANGES[address] ?? [])
    .map(([message, changes]) => {
      // `content` carries over from entry to entry, so their order counts: the refund section can
      // be removed only once its 15 minutes are back to 30. A passage that isn't found changes
      // nothing.
      for (const [now, before] of changes) content = content.replace(now, before);
      return { content, message };
    })
    .reverse();
}

function beforeLessons(address: string): Version[] {
  // A lesson without an earlier text adds no version.
  return CONVERSATIONS.flatMap((conversation) =>
    (conversation.learned ?? [])
      .filter(({ file, before }) => before && addressOf(file) === address)
      .map(({ before }) => ({
        content: `${before}\n`,
        message: `commit session ${serverSessionId(conversation)}`,
      })),
  );
}
