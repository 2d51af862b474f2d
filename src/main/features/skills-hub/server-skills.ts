import { refusalReason } from '@main/features/workbench-auth/server-session';
import { rowsOf, type TargetServer, withQuery } from '@main/features/workbench-auth/target-server';
import { UNANSWERED } from '@main/shared/server-answer';
import { trimTrailingSlashes, uriBaseName } from '@shared/slash-paths';
import { fieldsOf, textField } from '@shared/untyped-input';

/** The addresses of a server's skills, by lower-cased name. */
export type SkillAddresses = Map<string, string>;

export interface PublishedSkills {
  addresses: SkillAddresses;
  /** False when the server didn't respond, so the list may be incomplete. */
  isKnown: boolean;
}

/** The user's own skills take priority over shared ones. */
const SKILL_ROOTS = ['halvet://~/skills', 'halvet://agent/skills'];
const LISTED_SKILLS = 200;

/** A folder that can't be listed has no skills. */
export async function listPublishedSkills(look: TargetServer['look']): Promise<PublishedSkills> {
  const addresses: SkillAddresses = new Map();
  const answers = await Promise.all(
    SKILL_ROOTS.map((uri) => look(withQuery('/api/v1/fs/ls', { uri, node_limit: LISTED_SKILLS }))),
  );
  for (const [index, answer] of answers.entries()) {
    const root = SKILL_ROOTS[index];
    for (const row of rowsOf(answer).map(fieldsOf)) {
      const uri = trimTrailingSlashes(textField(row, 'uri') ?? '');
      const name = (textField(row, 'name') || uriBaseName(uri)).trim();
      const key = name.toLowerCase();
      if (name && !name.startsWith('.') && !addresses.has(key)) addresses.set(key, uri || `${root}/${name}`);
    }
  }
  return { addresses, isKnown: answers.every(({ status }) => status !== UNANSWERED) };
}

/** Throws transport errors. */
export async function publishSkill(
  server: TargetServer,
  name: string,
  text: string,
): Promise<{ ok: true; uri: string } | { ok: false; message: string }> {
  const answer = await server.post('/api/v1/skills', { data: text });
  if (!answer.ok) {
    const reason = refusalReason(answer);
    return {
      ok: false,
      message: `同步技能失败（${reason}），请确认已连接支持技能接口的 Quorindale 服务`,
    };
  }
  const addresses = [answer.result, answer.document]
    .map(fieldsOf)
    .flatMap((fields) => [textField(fields, 'root_uri'), textField(fields, 'uri')]);
  return { ok: true, uri: addresses.find(Boolean) ?? `halvet://~/skills/${name}` };
}
