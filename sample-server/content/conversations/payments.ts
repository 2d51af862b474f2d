/*
 * Sample conversations about one payments project, written out as plain data and gathered into a
 * single exported array. Each call to `conversationsWith` takes a source name and a list of
 * conversations, and the spreads join the results in the order claude-code, codex, opencode,
 * zcode. Within a conversation the turns run in reading order, each with a prompt and a reply, and
 * where needed the paths it recalled and the tool calls it made. The helpers `run`, `edit` and
 * `read` build those tool calls from a command or path, with `run` and `read` also taking a short
 * result.
 */
import { conversationsWith, edit, read, run } from './conversation';

/**
 * Replies and tool results tell the same story, so change them together: the first reply splits 7
 * failures into 4, 2 and 1 to match "7 failed", and the reconciliation reply names 5,912 payments
 * and 2 differences just as its command output does. `hoursAgo` is an age, not a date, and the
 * entries are not sorted by it: the first group runs 3.2, 27, 0.6. Several fields are left out on
 * purpose to vary the data: three conversations have no `title`, one turn has neither `recalled`
 * nor `tools`, and `before` appears on just two of the `learned` entries.
 */
export const paymentConversations = [
  ...conversationsWith('claude-code', [
    {
      title: '重试策略改为指数退避',
      project: 'payments-api',
      hoursAgo: 3.2,
      turns: [
        {
          prompt: '测试挂了一片，先把失败的测试列出来，按模块分组。',
          reply: '共 7 个失败：支付回调 4 个，导出 2 个，登录 1 个。支付回调的 4 个都是超时。',
          tools: [run('npm test -- --reporter=dot', '7 failed, 212 passed')],
        },
        {
          prompt:
            '支付回调在网关超时后会立刻重试三次，把下游打挂了。改成指数退避，并且不要超过我们约定的总时长。',
          reply:
            '已改为指数退避：从 400 ms 起每次加倍，带 20% 抖动，总时长到 30 s 即停止，4xx 直接返回。补了三个用例，覆盖超时、抖动上限和不重试的状态码。',
          recalled: ['preferences/retry-policy.md', 'entities/payments-api.md', 'events/callback-storm.md'],
          tools: [
            run('rg -n "retry" src', 'src/backoff.ts:2\nsrc/retry-three-times.ts:1'),
            edit('src/backoff.ts'),
            edit('src/callback.ts'),
            run('npm test -- callback', '12 passed'),
          ],
          helper: 'test-runner',
        },
        {
          prompt: '提交吧，说明写清楚为什么。',
          reply:
            '已提交：\n\n```\nPayments no longer overload settlement when the bank is slow\n\nThree immediate retries became one budget of 30 seconds.\n```',
          recalled: ['preferences/commit-style.md'],
          tools: [run('git commit -F message.txt', '[main 9d0e7c3] Payments no longer overload settlement')],
        },
      ],
      learned: [
        {
          file: 'preferences/retry-policy.md',
          before: '# 重试与超时约定\n\n对外调用失败后最多重试三次。',
        },
        { file: 'experiences/retry-with-a-budget.md' },
        { file: 'trajectories/回调超时改造.md' },
      ],
    },
    {
      title: 'Duplicate charge of order 48213',
      project: 'payments-api',
      hoursAgo: 27,
      turns: [
        {
          prompt: 'A passenger was charged twice for order 48213. Find out why.',
          reply:
            'Two charges, 1.2 s apart, with different idempotency keys. The key is made inside the retry loop, so each retry looks like a new payment. It should be the order number.',
          recalled: ['cases/duplicate-charge.md', 'entities/harbour-bank.md'],
          tools: [
            run('psql -c "select id, key, created_at from charges where order_id = 48213"', '(2 rows)'),
            read('src/charge.ts', '84 lines'),
          ],
        },
        {
          prompt: 'Fix it and refund the second one.',
          reply:
            'The key is now the order number. I prepared the refund of 12.00 for charge ch_9f31, but a person has to confirm it in the console.',
          tools: [edit('src/charge.ts'), run('npm test -- charge', '9 passed')],
        },
      ],
      learned: [{ file: 'cases/duplicate-charge.md' }],
    },
    {
      project: 'payments-api',
      hoursAgo: 0.6,
      turns: [
        {
          prompt: '退款窗口要改成按航线配置，先看看现在有哪些地方写死了 30 分钟。',
          reply:
            '三处：`limits.yaml` 的 `refund.until_minutes_before_departure`、`src/refund.ts` 的常量，以及 console-web 里的一句提示文字。建议以配置为准，另外两处读取它。',
          recalled: ['halvet://resources/payments-api/limits.yaml', 'halvet://resources/wiki/支付回调.md'],
          tools: [run('rg -n "30" src limits.yaml', '3 matches')],
        },
      ],
      captured: true,
    },
  ]),
  ...conversationsWith('codex', [
    {
      title: '结算对账脚本',
      project: 'payments-api',
      hoursAgo: 5.5,
      turns: [
        {
          prompt: '写一个脚本，把昨天的结算和银行明细逐条核对，只输出不一致的。',
          reply:
            '脚本在 `scripts/reconcile.ts`。昨天 5,912 笔，2 笔不一致：一笔银行多出 0.01 元，一笔在我们这边尚未确认。',
          recalled: ['entities/settlement-service.md', 'patterns/outbox.md'],
          tools: [
            run('cat db/003_settlements.sql', 'CREATE TABLE settlements'),
            run('npx tsx scripts/reconcile.ts --day yesterday', '5912 compared, 2 differ'),
          ],
        },
        {
          prompt: '那 0.01 元是哪里来的？',
          reply: '票价 7.005 元的儿童票。银行向上取整，我们截断。改用分为单位后不会再出现。',
          recalled: ['trajectories/fares-to-cents.md'],
          tools: [run('rg -n "toFixed" src', 'src/fare.ts:31')],
          helper: 'rounding_check',
        },
      ],
      learned: [
        { file: 'patterns/outbox.md', before: '# Pattern: outbox\n\nSend messages after the transaction.' },
      ],
    },
    {
      title: 'Alert on the first TLS failure',
      project: 'payments-api',
      hoursAgo: 75,
      turns: [
        {
          prompt:
            'When the bank changed its certificate our retries hid it for nine minutes. Alert on the first TLS failure.',
          reply:
            'TLS errors are no longer repeated and raise an alert at once. Other network errors keep their budget. One test covers each.',
          recalled: ['events/bank-certificate.md', 'experiences/retry-with-a-budget.md'],
          tools: [run('npm test -- tls', '3 passed')],
        },
      ],
      learned: [{ file: 'events/bank-certificate.md' }],
    },
  ]),
  ...conversationsWith('opencode', [
    {
      title: 'Index for unsent settlements',
      project: 'payments-api',
      hoursAgo: 30,
      turns: [
        {
          prompt: 'The query for unsent settlements takes 900 ms. What is missing?',
          reply:
            'A partial index. `CREATE INDEX settlements_unsent ON settlements (day) WHERE sent_at IS NULL` brings it to 2 ms, and it stays tiny because rows leave it once they are sent.',
          recalled: ['entities/settlement-service.md'],
          tools: [run('psql -c "explain analyze select …"', 'Seq Scan, 911 ms')],
        },
        {
          prompt: 'Put it into a migration that can run during the day.',
          reply:
            'Added with `CONCURRENTLY`, outside a transaction. Safe to run any time but between 02:00 and 03:00.',
          recalled: ['preferences/发布时间.md'],
          tools: [edit('db/004_unsent_index.sql')],
        },
      ],
      learned: [{ file: 'preferences/发布时间.md' }],
    },
    {
      project: 'payments-api',
      hoursAgo: 8,
      turns: [
        {
          prompt: '"用一句话解释 outbox 模式"',
          reply: '把要发的消息和业务改动写进同一个事务，再由另一个进程发送，这样两者要么都有，要么都没有。',
        },
      ],
    },
  ]),
  ...conversationsWith('zcode', [
    {
      project: 'payments-api',
      hoursAgo: 52,
      turns: [
        {
          prompt: '给回调接口加限流，每秒 50 次，超过的排队，不要直接拒绝。',
          reply: '用令牌桶实现，队列最长 5 秒。超过 5 秒返回 429，银行会自己重发。',
          recalled: ['entities/payments-api.md', 'preferences/retry-policy.md'],
          tools: [edit('src/limit.ts'), run('npm test -- limit', '6 passed')],
        },
        {
          prompt: '队列长度要能在监控里看到。',
          reply: '新增指标 `callback_queue_seconds`，超过 3 秒时告警。',
          tools: [edit('src/metrics.ts')],
        },
      ],
      captured: true,
    },
  ]),
];
