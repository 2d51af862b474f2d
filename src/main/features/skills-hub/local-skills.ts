import { realpath } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { filesBelow } from '@main/shared/agent-files/file-walk';
import type { FileScan } from '@main/shared/agent-files/machine-files';
import { TextFiles } from '@main/shared/agent-files/text-files';
import { mergeSkills, type Skill, type SkillCopy } from './merge-skills';
import { LOCAL_SKILL_ROOTS, SKILL_WALK, type SkillRoot } from './skill-roots';
import { describeSkill, readSkillText } from './skill-text';

/** The skills of this machine. */
export class LocalSkills {
  readonly #texts = new TextFiles((text, path) => {
    const skill = readSkillText(text);
    return { ...describeSkill(skill, path), contentHash: skill.contentHash };
  });

  async list(): Promise<FileScan<Skill>> {
    const unread: string[] = [];
    const copies = await Promise.all(LOCAL_SKILL_ROOTS.map((root) => this.#copiesIn(root, unread)));
    return { ok: true, files: mergeSkills(null, copies.flat()), failure: unread[0] };
  }

  async #copiesIn(root: SkillRoot, unread: string[]): Promise<SkillCopy[]> {
    const copies: SkillCopy[] = [];
    for await (const path of filesBelow(join(homedir(), root.rootDir), SKILL_WALK, unread)) {
      const skillFilePath = await realpath(path).catch(() => path);
      const text = await this.#texts.read(skillFilePath);
      if (text) copies.push({ root, dirPath: dirname(path), skillFilePath, ...text });
    }
    return copies;
  }
}
