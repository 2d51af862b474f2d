/*
 * Generates a long run of support tickets as Markdown seed files. The index alone picks a ticket's
 * topic, line, number, age and whether it is open, so two calls with the same `now` give the same
 * files.
 */
import type { SeedFile } from '../tree/seed-file';
import { hoursBefore } from './relative-dates';

// More than two pages of a listing.
const COUNT = 450;
const HOURS_BETWEEN = 3.1;

const LINES = ['鸦岛', 'Lantern Reef', '北湾', 'South Sand', '鲸头角'];
const TOPICS: [title: string, text: string, answer: string][] = [
  ['扫码没有反应', '屏幕太暗，检票机读不到二维码。', '调亮屏幕后通过。'],
  [
    'Refund not arrived',
    'Paid by phone, the crossing was cancelled two days ago.',
    'Arrived the same evening.',
  ],
  ['买错日期', '本来想买周六，买成了周五。', '已免费改签。'],
  [
    'Bicycle ticket missing',
    'The ticket shows one adult, but I paid for a bicycle too.',
    'The bicycle is on the second page of the ticket.',
  ],
  ['重复扣款', '同一张票扣了两次钱。', '第二笔已自动退回。'],
  ['Lost umbrella', 'Blue, left under the seat near the bow.', 'Waits at the pier office.'],
  ['发票抬头填错', '公司名称少了两个字。', '已重开。'],
  [
    'Gate closed too early',
    'Four minutes before departure it was already closed.',
    'Gates close five minutes before departure. Offered the next boat.',
  ],
];

export function supportTickets(now: Date): SeedFile[] {
  return Array.from({ length: COUNT }, (_, index) => {
    // 5 shares no factor with the 8 topics, so eight tickets in a row show each topic once:
    // indices 0, 1, 2 take topics 0, 5, 2.
    const [title, text, answer] = TOPICS[(index * 5) % TOPICS.length]!;
    // Higher numbers are newer: the first ticket is 2 + 450 × 3.1 = 1397 hours old, the last 5.1.
    const at = hoursBefore(now, 2 + (COUNT - index) * HOURS_BETWEEN);
    // True for the five newest, T-1446 to T-1450, which go without the quoted answer.
    const open = COUNT - index < 6;
    const number = 1001 + index;
    return {
      uri: `halvet://resources/support-tickets/T-${number}.md`,
      content:
        `# T-${number} ${title}\n\n- 航线 Line: ${LINES[(index * 3) % LINES.length]}\n` +
        `- ${at.toISOString().slice(0, 16).replace('T', ' ')} UTC\n\n${text}\n${open ? '' : `\n> ${answer}\n`}`,
      modifiedAt: at.toISOString(),
      abstract: title,
    };
  });
}
