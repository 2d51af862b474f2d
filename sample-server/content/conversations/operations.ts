/*
 * Supplies sample sessions about running the ferry systems: gates, timetables and a staging
 * database. As `conversationsWith` hashes the agent's name with the first prompt, the two sessions
 * of `dsh` and of `mosk-cli` get different ids only because their first prompts differ. Every tool
 * call here is a `run`, which takes a command and the output it printed. Nothing checks that
 * output against the reply, so the two have to be changed together. The resulting groups are
 * spread into one list, and within an agent the later session comes first.
 */
import { conversationsWith, run } from './conversation';

/**
 * Numbers carry over between turns and must stay consistent. The importer first prints 4 problems,
 * for three overlaps and one invalid time, and 3 once `24:10` is corrected. Sessions also differ
 * in how far they got: those with `learned` were committed, the one with `captured` was only sent,
 * and those with neither were never committed. A lesson without `before` is a file with no earlier
 * text given, even if the same session recalled it, as in the pier outage. That session has no
 * `project`, so it belongs to no repository.
 */
export const operationsConversations = [
  ...conversationsWith('hermes', [
    {
      title: '三号码头断网',
      hoursAgo: 20,
      turns: [
        {
          prompt: '三号码头所有闸门离线，付款也在堆积，先处理哪个？',
          reply: '先恢复闸门：有人站在码头上。我已确认路由器没有响应，远程重启需要你同意。',
          recalled: ['experiences/先看闸门再看付款.md', 'entities/gate-reader.md'],
          tools: [run('ping -c 3 pier3-router', '3 transmitted, 0 received')],
        },
        {
          prompt: '同意，重启。',
          reply: '路由器 4 分钟后恢复，闸门全部在线，补传了 38 张已用的票。付款堆积也在两分钟内消化完。',
          tools: [run('reboot-router pier3', 'ok'), run('gatectl status pier-3', '3 online')],
        },
      ],
      learned: [{ file: 'trajectories/三号码头断网.md' }, { file: 'experiences/先看闸门再看付款.md' }],
    },
  ]),
  ...conversationsWith('openclaw', [
    {
      title: 'Disk of the staging database',
      project: 'gate-reader',
      hoursAgo: 57,
      turns: [
        {
          prompt: 'The staging database is at 91 % disk. What can go?',
          reply:
            '38 GB are old gate events, kept since spring. Terms say that passenger lists go after 30 days, so the job that deletes them never ran on staging. I can enable it.',
          recalled: ['halvet://resources/contracts/Terms for ferry companies.md'],
          tools: [run('psql -c "select pg_size_pretty(…)"', 'gate_events 38 GB')],
        },
        {
          prompt: 'Do that, but keep the last 30 days.',
          reply: 'Enabled. 36 GB are free again, the newest 30 days are still there.',
          tools: [run('crontab -l', '0 4 * * * delete-old-events --days 30')],
        },
      ],
    },
  ]),
  ...conversationsWith('dsh', [
    {
      title: '检票机固件分批升级',
      project: 'gate-reader',
      hoursAgo: 11,
      turns: [
        {
          prompt: '把检票机升级脚本改成按码头逐台进行，不能同时关掉一个码头的所有闸门。',
          reply: '脚本现在逐台写入，等该闸门恢复就绪后再处理下一台。二号码头只有一台，升级安排在末班船之后。',
          recalled: ['entities/gate-reader.md', 'cases/gate-stays-open.md'],
          tools: [run('shellcheck flash.sh', 'no issues')],
        },
      ],
      learned: [{ file: 'entities/gate-reader.md', before: '# gate-reader\n\n码头检票机上的程序。' }],
    },
    {
      project: 'gate-reader',
      hoursAgo: 81,
      turns: [
        {
          prompt: 'Explain the checksum of the scanner frames to someone new.',
          reply:
            'The last byte is the exclusive or of all bytes before it. If one bit flips on the line, the two no longer match, and the reader asks the scanner to send again.',
          recalled: ['halvet://resources/gate-reader/frame.rs'],
        },
      ],
    },
  ]),
  ...conversationsWith('pi', [
    {
      title: 'Offline grace of the gates',
      project: 'gate-reader',
      hoursAgo: 24.5,
      turns: [
        {
          prompt: 'A gate stayed open all night because its router was down. Limit that.',
          reply:
            'A gate without network works for 20 minutes and then closes and calls the crew. The limit follows the densest timetable, 45 minutes between boats.',
          recalled: ['cases/gate-stays-open.md', 'halvet://resources/design-notes/检票机离线策略.md'],
          tools: [run('go test ./...', 'ok')],
        },
        {
          prompt: 'Write the commit message.',
          reply:
            "A gate without network calls the crew after 20 minutes\n\nIt stayed open for hours when the pier's router died.",
          recalled: ['preferences/commit-style.md'],
        },
      ],
      learned: [{ file: 'cases/gate-stays-open.md' }],
    },
  ]),
  ...conversationsWith('kimicode', [
    {
      project: 'timetable',
      hoursAgo: 31,
      turns: [
        {
          prompt: '鸦岛航线发来新的时刻表，导入前帮我检查。',
          reply:
            '发现 3 处同码头五分钟内的重叠和 1 个无效时间 `24:10`。清单已写到 `problems.md`，建议先发回对方确认。',
          recalled: ['experiences/导入前先校验.md', 'events/rook-island.md'],
          tools: [run('python importer.py rook.csv', '4 problems')],
        },
        {
          prompt: '对方说 24:10 是 00:10，其余照旧。',
          reply: '已改为 00:10 并重新校验。三处重叠仍在，发布前需要码头办公室同意。',
          tools: [run('python importer.py rook.csv', '3 problems')],
        },
      ],
      captured: true,
    },
  ]),
  ...conversationsWith('mosk-cli', [
    {
      title: '时刻表导入提速',
      project: 'timetable',
      hoursAgo: 34,
      turns: [
        {
          prompt: '导入一份时刻表要 40 秒，看看慢在哪里。',
          reply: '每一行都单独提交事务。改为一次提交后 0.8 秒，出错的行仍然单独报告。',
          recalled: ['entities/timetable.md'],
          tools: [run('python -m cProfile importer.py', '38.1 s in commit')],
        },
      ],
    },
    {
      title: 'Summer and winter time',
      project: 'timetable',
      hoursAgo: 126,
      turns: [
        {
          prompt: 'Do our times survive the change to winter time?',
          reply:
            'Departures are stored as local times of the pier, so 7:10 stays 7:10. Only the countdown on the board was wrong, it used UTC.',
          tools: [run('pytest -k winter', '5 passed')],
        },
      ],
    },
  ]),
];
