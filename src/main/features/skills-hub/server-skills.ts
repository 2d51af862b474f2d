import { refusalReason } from '@main/features/workbench-auth/server-session';
import { rowsOf, type TargetServer, withQuery } from '@main/features/workbench-auth/target-server';
import { NO_RESPONSE } from '@main/shared/server-result';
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
  const responses = await Promise.all(
    SKILL_ROOTS.map((uri) => look(withQuery('/api/v1/fs/ls', { uri, node_limit: LISTED_SKILLS }))),
  );
  for (const [index, response] of responses.entries()) {
    const root = SKILL_ROOTS[index];
    for (const row of rowsOf(response).map(fieldsOf)) {
      const uri = trimTrailingSlashes(textField(row, 'uri') ?? '');
      const name = (textField(row, 'name') || uriBaseName(uri)).trim();
      const key = name.toLowerCase();
      if (name && !name.startsWith('.') && !addresses.has(key)) addresses.set(key, uri || `${root}/${name}`);
    }
  }
  return { addresses, isKnown: responses.every(({ status }) => status !== NO_RESPONSE) };
}

/** Throws transport errors. */
export async function publishSkill(
  server: TargetServer,
  name: string,
  text: string,
): Promise<{ ok: true; uri: string } | { ok: false; message: string }> {
  const response = await server.post('/api/v1/skills', { data: text });
  if (!response.ok) {
    const reason = refusalReason(response);
    return {
      ok: false,
      message: `同步技能失败（${reason}），请确认已连接支持技能接口的 Quorindale 服务`,
    };
  }
  const addresses = [response.result, response.document]
    .map(fieldsOf)
    .flatMap((fields) => [textField(fields, 'root_uri'), textField(fields, 'uri')]);
  return { ok: true, uri: addresses.find(Boolean) ?? `halvet://~/skills/${name}` };
}
