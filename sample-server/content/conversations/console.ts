/*
 * Supplies sample sessions of six coding agents, nearly all about the `console-web` project. Each
 * group passes through `conversationsWith`, which adds the agent's name and an id hashed from that
 * name and the first prompt. Rewording a first prompt therefore gives the session a new id, and
 * two sessions of one agent need different first prompts. The groups are spread into one flat
 * list, in which a session's agent is known only from its own field. `read` and `edit` describe
 * tool use in general terms; `edit` takes no output, because it fills in "saved" itself.
 */
import { conversationsWith, edit, read } from './conversation';

/**
 * `hoursAgo` marks the start of a session, and `momentsOf` derives the times of its turns from
 * there, so turns must stand in the order they happened. A turn takes 6 seconds, plus 9 for each
 * tool, 40 for a helper and one for every 12 characters of reply: the test turn with `Task` needs
 * 55 seconds before its text counts. Recalled files without `://` are taken as relative to the
 * user's memories, others as full addresses. `learned` marks a committed session and `captured`
 * one that is sent but not committed, so no session here has both.
 */
export const consoleConversations = [
  ...conversationsWith('cursor', [
    {
      project: 'console-web',
      hoursAgo: 6.8,
      turns: [
        {
          prompt: '导入页拖拽文件时整页会跳转，修一下。',
          reply: '浏览器默认会打开拖入的文件。现在整个窗口阻止默认行为，只有虚线框接收文件。',
          recalled: ['entities/console-web.md'],
        },
        {
          prompt: 'Show the number of bad rows next to the file name.',
          reply: 'The chip now reads "departures.csv · 3 problems". A click opens the list.',
        },
      ],
    },
    {
      project: 'console-web',
      hoursAgo: 49,
      turns: [
        {
          prompt: 'Why does the fare table render 400 times when I type in the search field?',
          reply:
            'Each row subscribes to the whole form. Filtering in one `useMemo` and passing plain values to the rows brings it to one render for each key.',
          recalled: ['entities/console-web.md', 'halvet://resources/console-web/FareTable.tsx'],
        },
      ],
      learned: [
        { file: 'entities/console-web.md', before: '# console-web\n\nAdmin pages for the ferry companies.' },
      ],
    },
  ]),
  ...conversationsWith('codebuddy', [
    {
      title: '票价表支持中文搜索',
      project: 'console-web',
      hoursAgo: 29,
      turns: [
        {
          prompt: '票价表搜索“北湾”搜不到，只能搜代号 NC。',
          reply: '原来只匹配代号。现在同时匹配中文名、英文名和代号，忽略大小写。',
          recalled: ['entities/console-web.md'],
          tools: [read('src/FareTable.tsx', '38 lines'), edit('src/FareTable.tsx')],
        },
        {
          prompt: '加一个测试。',
          reply: '用一张表覆盖三种写法和一个搜不到的例子，共 4 行。',
          recalled: ['preferences/testing.md'],
          tools: [edit('src/FareTable.test.tsx')],
          helper: 'Task',
        },
      ],
      captured: true,
    },
  ]),
  ...conversationsWith('workbuddy', [
    {
      title: '周报初稿',
      project: 'notes',
      hoursAgo: 100,
      turns: [
        {
          prompt: '根据这周的提交写一份周报，三段：完成、进行中、风险。',
          reply: '**完成**：重试预算上线。**进行中**：退款窗口等待决定。**风险**：银行下月冻结变更。',
          tools: [read('git.log', '41 commits')],
        },
      ],
    },
  ]),
  ...conversationsWith('copilot', [
    {
      title: 'Dark colours for the departures board',
      project: 'console-web',
      hoursAgo: 33,
      turns: [
        {
          prompt: 'The departures board is unreadable at night. Give it dark colours.',
          reply:
            'It follows the system now. Late boats stay orange in both, red is kept for cancelled ones, as agreed with Mara.',
          recalled: ['halvet://~/peers/mara/resources/console-colours.md'],
          tools: [read('src/theme.css', '18 lines'), edit('src/theme.css')],
        },
        {
          prompt: 'Is the contrast good enough for a screen behind glass?',
          reply:
            'Text has 12.4 to 1, the orange 8.9 to 1. Both are well above 4.5 to 1, which leaves room for reflections.',
        },
      ],
      captured: true,
    },
  ]),
  ...conversationsWith('qoder', [
    {
      title: '后台导出 CSV 乱码',
      project: 'console-web',
      hoursAgo: 54,
      turns: [
        {
          prompt: '航线公司用表格软件打开导出的 CSV，中文全是乱码。',
          reply:
            '文件是 UTF-8，但没有标记，表格软件按本地编码读取。已在开头写入 BOM，旧的导入程序用 `utf-8-sig` 读取，不受影响。',
          recalled: ['entities/timetable.md', 'entities/console-web.md'],
          tools: [edit('src/export.ts')],
        },
      ],
      learned: [{ file: 'entities/timetable.md' }],
    },
  ]),
  ...conversationsWith('antigravity', [
    {
      project: 'console-web',
      hoursAgo: 78,
      turns: [
        {
          prompt:
            'Compare the three drafts of the refund dialog and say which one a tired crew member gets right.',
          reply:
            'The second. One decision on each screen, the amount is large, and the button says "Refund 12.00". The first hides the amount, the third asks for a reason before it says what happens.',
          recalled: ['entities/console-web.md', 'profile.md'],
          tools: [read('drafts/refund-2.html', '60 lines')],
          helper: 'browser',
        },
        {
          prompt: '把第二稿的按钮文字换成中文再截一张图。',
          reply: '按钮现在是“退款 12.00 元”。截图在 `drafts/refund-2-zh.png`。',
        },
      ],
      learned: [{ file: 'profile.md', before: '# 林越\n\n渡线 Skerryway 的后端工程师。' }],
    },
  ]),
];
