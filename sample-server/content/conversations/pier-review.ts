/*
 * Generates one very long conversation by crossing a list of piers with a list of checks instead
 * of writing out every turn. `flatMap` keeps all checks of one pier together before the next pier
 * starts, so 8 piers times 15 checks give the 120 turns.
 */
import { conversationsWith, edit } from './conversation';

const PIERS = ['一号码头', '二号码头', 'Pier 3', '北湾', 'Rook Island', '南沙', 'Lantern Reef', '鲸头角'];
/**
 * Position matters here, not just content: index 0 carries the recalled files, and indexes 2, 6,
 * 10 and 14 get an edit of the pier's JSON file. Inserting a pair shifts which answers come with
 * an edit.
 */
const CHECKS: [question: string, answer: string][] = [
  ['英文站名', 'The name follows the sign on the pier. No change.'],
  ['首末班时间', '首班 06:25，末班 21:10，与航线公司的表一致。'],
  [
    'accessible boarding',
    'Missing. I added "step-free at high tide only" and marked it for the pier office.',
  ],
  ['自行车数量', '系统里是 10，船上实际 12 个架子。已改为 12。'],
  ['opening hours of the office', 'The page said 8 to 18, the door says 8:30 to 17:30. Corrected.'],
  ['儿童票说明', '原文是“免费”，合同写的是“一米二以下免费”。已补全。'],
  ['phone number', 'Right, and the link now dials when it is tapped.'],
  ['停航公告的措辞', '太长。改为一句：今日因大风停航，票款自动退回。'],
  ['map position', '40 m off, in the water. Moved to the gate.'],
  ['检票截止时间', '开船前 5 分钟，和其他码头统一。'],
  ['photo', 'Shows the old gates. I noted it for the next visit.'],
  ['候船室容量', '标牌写 80 人，系统里没有这一项。已新增。'],
  ['winter timetable', 'Published, but linked from nowhere. Added to the page.'],
  ['最近一次核对日期', '改为今天。'],
  ['open questions', 'None left for this pier.'],
];

/** A long session of 120 short turns. */
export const pierReview = conversationsWith('claude-code', [
  {
    title: '码头信息逐项核对',
    project: 'timetable',
    hoursAgo: 76,
    turns: PIERS.flatMap((pier) =>
      CHECKS.map(([question, reply], index) => ({
        prompt: `${pier}：${question}`,
        reply,
        recalled: index === 0 ? ['entities/timetable.md', 'preferences/reply-language.md'] : undefined,
        tools: index % 4 === 2 ? [edit(`piers/${pier}.json`)] : undefined,
      })),
    ),
    learned: [{ file: 'preferences/reply-language.md' }],
  },
]);
