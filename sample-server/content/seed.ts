/*
 * Assembles the whole sample: files from the tree, generated files, support tickets and sessions.
 * The first two go through one step that adds a modification time, earlier versions and the marks
 * for their address; tickets and sessions are appended as they come. Dates hang on one `now`, and
 * times that look random derive from the address, so the same moment gives the same times.
 */
import { createHash } from 'node:crypto';
import { gzipSync } from 'node:zlib';
import type { SeedFile } from '../tree/seed-file';
import { callbackLog } from './callback-log';
import { CONVERSATIONS } from './conversations';
import { addressOf, momentsOf } from './conversations/conversation';
import { boardingsPicture } from './documents/picture';
import { settlementWorkbook } from './documents/settlement-workbook';
import { tones } from './documents/sound';
import { zip } from './documents/zip';
import { earlierVersions } from './earlier-versions';
import { readFileTree } from './file-tree';
import { hoursBefore } from './relative-dates';
import { sessionFiles } from './sessions';
import { supportTickets } from './support-tickets';

type Marks = Omit<Partial<SeedFile>, 'modifiedAt'> & { changedHoursAgo?: number };

const COMPILE_TARGET = { tags: ['compile_target=true'] };

/**
 * Keys must equal the whole address, and those of directories end in a slash. A key that matches
 * no file has no effect.
 */
const MARKS: Record<string, Marks> = {
  'halvet://resources/wiki/': COMPILE_TARGET,
  'halvet://resources/wiki/index.md': { changedHoursAgo: 26 },
  'halvet://resources/wiki/支付回调.md': { changedHoursAgo: 26 },
  'halvet://resources/wiki/退款与改签.md': { changedHoursAgo: 72 },
  'halvet://~/compile/weekly-report/': COMPILE_TARGET,
  'halvet://resources/wiki/旧版对账流程.md': { deleted: true },
  'halvet://resources/contracts/': { access: 'read' },
  'halvet://resources/people/': { access: 'denied' },
  'halvet://resources/partners/': { access: 'container' },
  'halvet://resources/partners/harbour-bank/': { access: 'denied' },
};

/** Builds the content of a small team that runs ferry tickets and gates, with dates relative to `now`. */
export async function sampleContent(now = new Date()): Promise<SeedFile[]> {
  const tree = await readFileTree(now);
  // Conversations can quote only files from the tree, as the generated ones aren't in this map.
  const texts = new Map(tree.map(({ uri, content }) => [uri, content.toString()]));
  const textOf = (address: string) => {
    const text = texts.get(address);
    if (text === undefined) throw new Error(`A conversation names ${address}, which is no file`);
    // Drops everything from the first HTML comment on, such as the conflict records of a wiki
    // page.
    return text.replace(/\s*<!--[\s\S]*$/, '');
  };
  const learnedAt = lessonTimes(now);
  const files = [...tree, ...madeFiles(now, tree)].map((file): SeedFile => {
    // Taken out here so that `changedHoursAgo` doesn't end up in the seed file.
    const { changedHoursAgo, ...marks } = MARKS[file.uri] ?? {};
    // A mark wins over a lesson's commit time, and that over the time derived from the address.
    const changed = changedHoursAgo ? hoursBefore(now, changedHoursAgo) : learnedAt.get(file.uri);
    // Later spreads win: the file's own fields replace the defaults, and marks replace both.
    return {
      modifiedAt: (changed ?? someTimeAgo(now, file.uri)).toISOString(),
      history: earlierVersions(file.uri, file.content.toString()),
      ...file,
      ...marks,
    };
  });
  return [...files, ...supportTickets(now), ...sessionFiles(now, textOf)];
}

function madeFiles(now: Date, tree: SeedFile[]): SeedFile[] {
  // The `.+` leaves out the directory's own entry, whose address ends in the slash.
  const photos = tree.filter(({ uri }) => /\/harbour-photos\/.+/.test(uri));
  return [
    { uri: 'halvet://resources/payments-api/callbacks.log', content: callbackLog(now) },
    {
      uri: 'halvet://resources/payments-api/callbacks.log.1.gz',
      content: gzipSync(callbackLog(hoursBefore(now, 24))),
    },
    { uri: 'halvet://resources/design-notes/img/boardings.png', content: boardingsPicture() },
    { uri: 'halvet://resources/handbook/结算样表.xlsx', content: settlementWorkbook(now) },
    {
      uri: 'halvet://resources/voice-notes/gate opens.wav',
      content: tones([
        { hertz: 880, seconds: 0.12 },
        { hertz: 0, seconds: 0.06 },
        { hertz: 1320, seconds: 0.22 },
      ]),
    },
    {
      uri: 'halvet://resources/harbour-photos.zip',
      content: zip(photos.map(({ uri, content }) => ({ name: uri.split('/').at(-1)!, content }))),
    },
  ];
}

/** A memory's modification time is the commit time of the session that produced it. */
function lessonTimes(now: Date): Map<string, Date> {
  return new Map(
    CONVERSATIONS.flatMap((conversation) => {
      // The last answer counts as the commit, so a conversation needs at least one exchange.
      const { answered } = momentsOf(conversation, now).at(-1)!;
      // A file named by several conversations keeps the time of the last one in the list.
      return (conversation.learned ?? []).map(({ file }) => [addressOf(file), answered] as const);
    }),
  );
}

/** Returns a time between one day and six weeks ago, stable for each URI. A report is dated by its name. */
function someTimeAgo(now: Date, address: string): Date {
  // A name such as `2026-03-07.md` gives midnight UTC of that day.
  const day = /\d{4}-\d{2}-\d{2}(?=\.md$)/.exec(address);
  if (day) return new Date(day[0]);
  // The first four bytes of the hash become a fraction from 0 up to, but not including, 1. A
  // fraction of 0.5 gives 24 + 500 = 524 hours ago.
  const chance = createHash('sha1').update(address).digest().readUInt32BE() / 2 ** 32;
  return hoursBefore(now, 24 + chance * 1000);
}
