/*
 * Maps each message to one generator of steps, which the running reply pulls one at a time. The
 * tool work sits between the yields, so it happens only when the reply gets that far, and each
 * call step carries the result of work already done. `scriptFor` tests the message in a fixed
 * order and the first match wins, with a search as the fallback. The language is chosen once for
 * each message and handed down as `say`.
 */
import { startImport } from '../state/imports';
import { findByWords, type Hit } from '../state/search';
import type { State } from '../state/state';
import { nameOf, ROOT } from '../tree/address';
import type { UserFiles } from '../tree/user-files';
import { answerCompileCards, askForCompile } from './compile-questions';
import type { Script, Step } from './reply';
import { inLanguageOf, type Say } from './say';

const QUESTION_HEADING = '### 用户问题\n';
const CELL_LENGTH = 60;

/**
 * Stands in for a language model: keywords in the message choose the steps. The tools really run, so an
 * import or a memory can be followed through the server.
 */
export function scriptFor(state: State, files: UserFiles): Script {
  return (message) => {
    // Keeps what follows the last heading. Without a heading, `split` returns the whole message as
    // its single part, so `at(-1)` is always defined.
    const question = message.split(QUESTION_HEADING).at(-1)!.trim();
    // Judged from the question alone: the heading is itself Chinese, so testing the whole message
    // would turn wrapped English questions Chinese.
    const say = inLanguageOf(question);
    // Must come before the keyword tests, since card answers can contain words such as "wiki" in a
    // name or target and would otherwise bring up the cards again.
    if (question.startsWith('{')) return answerCompileCards(state, files, question);
    // Stops at a blank or a closing parenthesis, so a Markdown link yields just its target.
    const link = /https?:\/\/[^\s)]+/.exec(question)?.[0];
    if (link) return importLink(state, files, link, say);
    if (/remember|记住|记下/i.test(question)) return rememberThis(state, files, question, say);
    if (/compile|wiki|daily report|编译|日报/i.test(question)) return askForCompile(files, question, say);
    return lookUp(files, question, say);
  };
}

/** Says the same to every message, in tokens of four characters as language models do. */
export const repeating =
  (answer: string): Script =>
  () =>
    (answer.match(/.{1,4}/gs) ?? []).map((say) => ({ say }));

function* importLink({ tasks }: State, files: UserFiles, path: string, say: Say): Generator<Step> {
  yield { think: say('The link belongs to the shared resources.', '这个链接应当放进共享资源。') };
  // Runs only when the reply asks for the step after the thought, so a reply stopped before that
  // imports nothing. A `Refusal` thrown here reaches the client as an `error` event.
  const { root_uri, task } = startImport(tasks, files, { path }, {});
  yield {
    call: 'quorindale_add_resource',
    input: { path },
    result: { task_id: task.task_id, task_status: task.status, root_uri },
  };
  yield {
    say: say(`The page is being imported as ${linkTo(root_uri)}.`, `正在导入为 ${linkTo(root_uri)}。`),
  };
}

function* rememberThis({ sessions }: State, files: UserFiles, content: string, say: Say): Generator<Step> {
  yield { think: say('This is meant to last, so it becomes a memory.', '这需要长期保留，应写入记忆。') };
  // Each memory gets a session of its own, so the commit covers this one message. The message has
  // to be posted before the commit.
  const { session_id } = sessions.create(files.user);
  sessions.post(session_id, files.user, [{ role: 'user', content }]);
  yield {
    call: 'quorindale_memory_commit',
    input: { content },
    result: { ok: true, ...sessions.commit(session_id, files.user) },
  };
  yield { say: say('I will remember that.', '好的，我记住了。') };
}

function* lookUp(files: UserFiles, question: string, say: Say): Generator<Step> {
  yield { think: say('First I look for what the context holds on this.', '先在上下文中查找相关内容。') };
  const hits = findByWords(files, {
    text: question,
    scopes: [ROOT],
    limit: 5,
    levels: [2],
    tags: [],
    contextTypes: [],
    timeField: 'changedAt',
    threshold: 0.3,
    readContent: false,
  });
  yield {
    call: 'quorindale_search',
    input: { query: question, limit: 5 },
    result: { total: hits.length, hits },
  };
  // Returning here also protects `summary`, which needs at least one hit.
  if (hits.length === 0) {
    yield { say: say('I found nothing on this in your context.', '在你的上下文中没有找到相关内容。') };
    return;
  }
  yield {
    think: say(
      `${hits.length} documents fit; the first fits best.`,
      `找到 ${hits.length} 篇文档，第一篇最相关。`,
    ),
  };
  yield { say: summary(hits, say) };
}

function summary(hits: Hit[], say: Say): string {
  // Takes the first hit as the best, so it relies on the order in which the search returns them.
  const [best] = hits as [Hit];
  const rows = hits.map(
    ({ uri, score, abstract }) =>
      `| ${linkTo(uri)} | ${Math.round(score * 100)} % | ${tableCell(abstract ?? '')} |`,
  );
  // A double quote would end the quoted Mermaid label early. Numbering the nodes by index keeps
  // documents of the same name apart.
  const nodes = hits.map(({ uri }, index) => `  Q --> D${index}["${nameOf(uri).replace(/"/g, "'")}"]`);
  return [
    say(`**${linkTo(best.uri)}** answers this best.`, `**${linkTo(best.uri)}** 最能回答这个问题。`),
    [say('| Document | Match | About |', '| 文档 | 匹配度 | 内容 |'), '| --- | ---: | --- |', ...rows].join(
      '\n',
    ),
    say('To read it on the command line:', '在命令行中阅读：'),
    `\`\`\`bash\nkx read ${/\s/.test(best.uri) ? `"${best.uri}"` : best.uri}\n\`\`\``,
    `\`\`\`mermaid\nflowchart LR\n  Q(("${say('Question', '问题')}"))\n${nodes.join('\n')}\n\`\`\``,
  ].join('\n\n');
}

/** The angle brackets allow blanks in the target. */
const linkTo = (uri: string) => `[${nameOf(uri)}](<${uri}>)`;

/** Shortens a text for a table. Markdown is removed first, so that the cut leaves no mark open. */
function tableCell(text: string): string {
  const plain = text.replace(/[`*|]/g, '');
  // 60 characters stay whole; 61 are cut to 60, less trailing blanks, plus the ellipsis.
  return plain.length > CELL_LENGTH ? `${plain.slice(0, CELL_LENGTH).trimEnd()}…` : plain;
}
