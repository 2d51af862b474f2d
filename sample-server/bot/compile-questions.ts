/*
 * Turns a wish to compile documents into a task in two separate replies. The first generator
 * yields a tool call whose result is a list of cards with suggested values, then ends without
 * waiting. The second gets the answers as JSON text in a later message, rebuilds a configuration
 * from them, saves it and runs it. No state is kept between the two, so the `card_type` strings
 * are the only link and must be the same on both sides.
 */
import { fieldsOf, isRecord, textField } from '@shared/untyped-input';
import { type CompileConfig, EXAMPLE_SKILLS } from '../state/compile';
import type { Schedule } from '../state/schedule';
import type { State } from '../state/state';
import { homeOf, RESOURCES } from '../tree/address';
import { isDirectory } from '../tree/tree';
import type { UserFiles } from '../tree/user-files';
import type { Step } from './reply';
import type { Say } from './say';

/**
 * The position gives the weekday number that a weekly schedule stores: monday becomes 1 and sunday
 * 7. Reordering the names would shift the day of new schedules.
 */
const WEEKDAYS = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday'];

/** Requests a compile task's inputs through cards, which the client shows when the reply has ended. */
export function* askForCompile(files: UserFiles, question: string, say: Say): Generator<Step> {
  yield { think: say('A compile task needs a few decisions.', '创建编译任务前需要确认几项信息。') };
  // When a message names both a report and a wiki, the report wins, because every later choice
  // tests this flag first.
  const report = /report|日报/i.test(question);
  const kind = report ? 'daily-report' : 'llm-wiki';
  const card = (card_type: string, title: string, payload: object) => ({ card_type, title, payload });
  // "Compile my notes" names neither output, so the type card is added, and the other cards then
  // suggest the wiki values.
  const decided = report || /wiki/i.test(question);
  const outputs = [
    { label: 'Wiki', value: 'wiki' },
    { label: say('Daily report', '日报'), value: 'daily_report' },
  ];
  yield {
    call: 'request_user_input',
    input: { reason: 'compile' },
    result: {
      schema_version: '1.0',
      cards: [
        ...(decided
          ? []
          : [
              card('compile_output_type', say('What should it become?', '要生成什么？'), {
                options: outputs,
              }),
            ]),
        card('compile_source', say('Sources', '数据源目录'), { suggested_values: suggestedSources(files) }),
        card('compile_name', say('Name', '任务名称'), {
          suggested_value: report ? 'team_daily_report' : 'team_wiki',
        }),
        card('compile_target', say('Target', '输出目录'), {
          suggested_value: `${homeOf(files.user)}/compile/${report ? 'reports' : 'team_wiki'}`,
        }),
        card('compile_skill', say('Skill', '编译技能'), {
          candidates: [{ label: kind, uri: `${EXAMPLE_SKILLS}/${kind}/SKILL.md` }],
          suggested_value: `${EXAMPLE_SKILLS}/${kind}/SKILL.md`,
        }),
        card('compile_instruction', say('More instructions', '补充要求'), { current_value: '' }),
        card('compile_schedule', say('Schedule', '更新频次'), {
          initial_value: { frequency: 'daily', time: '09:00', timezone: 'Asia/Shanghai' },
        }),
      ],
    },
  };
  yield { say: say('Please confirm the settings below.', '请确认下面的配置。') };
}

/** Creates the task that the card answers describe, and runs it. */
export function* answerCompileCards({ compile }: State, files: UserFiles, response: string): Generator<Step> {
  // Parsing comes before the first step, so malformed JSON throws before anything is sent or
  // saved.
  const config = readAnswers(response);
  yield { think: 'All answers are there.' };
  // The run and both later steps use what `save` returned, not the parsed answers, so saving has
  // to come first.
  const saved = compile.save(files, config);
  const { task_id, status } = compile.run(files, saved);
  yield { call: 'quorindale_compile', input: saved, result: { task_id, task_status: status, to: saved.to } };
  yield { say: `**${saved.compile_name}** ✓ → [${saved.to}](<${saved.to}>)` };
}

function readAnswers(response: string): CompileConfig {
  const { answers } = fieldsOf(JSON.parse(response));
  // Indexes the answers by card type, so their order does not matter and the last of two equal
  // types wins. Entries that are not records are dropped, and a missing list leaves every field to
  // its default.
  const given: Record<string, unknown> = Object.fromEntries(
    (Array.isArray(answers) ? answers.filter(isRecord) : []).map(({ card_type, value }) => [
      card_type,
      value,
    ]),
  );
  const schedule = readSchedule(given.compile_schedule);
  // An empty instruction becomes null through `||`, while `??` replaces only a missing name or
  // target. `auto_update` is derived from the schedule, so the two cannot disagree.
  return {
    compile_name: textField(given, 'compile_name') ?? '',
    from: Array.isArray(given.compile_source) ? given.compile_source : [],
    to: textField(given, 'compile_target') ?? '',
    skill: textField(given, 'compile_skill') ?? `${EXAMPLE_SKILLS}/llm-wiki/SKILL.md`,
    instruction: textField(given, 'compile_instruction') || null,
    args: null,
    auto_update: schedule !== null,
    update_schedule: schedule,
  };
}

function readSchedule(answer: unknown): Schedule | null {
  const { frequency, time, weekday } = fieldsOf(answer);
  if (frequency !== 'daily' && frequency !== 'weekly') return null;
  // "09:30" gives 9 and 30. "9" has no second part, so the minute falls back to 0.
  const [hour = 0, minute = 0] = String(time).split(':').map(Number);
  // Spreading `false` adds nothing, so a daily schedule has no `weekday` key at all.
  return {
    frequency,
    hour,
    minute,
    ...(frequency === 'weekly' && { weekday: WEEKDAYS.indexOf(String(weekday)) + 1 }),
  };
}

function suggestedSources(files: UserFiles): string[] {
  const directories = files.children(RESOURCES).filter((address) => isDirectory(files.tree.node(address)));
  // Suggests at most one directory, and only one that the user may manage. The list is empty if
  // there is none.
  return directories.filter((address) => files.rights.of(address, files.user) === 'manage').slice(0, 1);
}
