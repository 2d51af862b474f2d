import { mkdir, symlink } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { succeeded } from '@testing/succeeded';
import { temporaryFolder } from '@testing/temporary-folder';
import { writeWithFolders } from '@testing/write-with-folders';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { RemoteMachineService } from '../remote-machine/remote-machine.service';
import { missingSshd, startTestSshd } from '../remote-machine/testing/sshd';
import { LocalSkills } from './local-skills';
import type { Skill } from './merge-skills';
import { listRemoteSkills } from './remote-skills';

let home: string;
beforeEach(() => {
  home = temporaryFolder();
  vi.stubEnv('HOME', home);
});
afterEach(() => {
  vi.unstubAllEnvs();
});

test.skipIf(missingSshd)('another machine has the same skills, but other copies lead', async () => {
  const write = (path: string, text = path) => writeWithFolders(join(home, path), text);
  const shared = '---\nname: Shared\n---\n# 标题\n\n正文';
  await write('.claude/skills/shared/SKILL.md', shared);
  // With the byte order mark that some Windows programs write.
  await write('.codex/skills/copy/SKILL.md', `\uFEFF${shared}`);
  await write('.claude/skills/1/2/3/deepest/Skill.MD');
  await write('.claude/skills/1/2/3/4/too-deep/SKILL.md');
  await write('.claude/skills/.hidden/SKILL.md');
  await write('.claude/skills/.system/SKILL.md');
  await write('.claude/skills/large/SKILL.md', 'a'.repeat(256 * 1024 + 1));
  await write('.codex/skills/copy/scripts/build.py');
  await symlink(join(home, '.claude/skills'), join(home, '.claude/skills/loop'));

  // A link to itself can't be read, not even by root.
  const unreadable = join(home, '.cursor/skills');
  await mkdir(dirname(unreadable));
  await symlink(unreadable, unreadable);

  const sshd = await startTestSshd({ home });
  for (const [name, value] of Object.entries(sshd.env)) vi.stubEnv(name, value);
  const remote = succeeded(await listRemoteSkills(new RemoteMachineService(), sshd.machine));
  await sshd.close();
  const local = succeeded(await new LocalSkills().list());
  for (const { failure } of [remote, local]) expect(failure).toContain(unreadable);
  const [there, here] = [remote.files, local.files];

  const told = (skills: Skill[]) => skills.map(({ name, description }) => `${name}: ${description}`).sort();
  expect(told(there)).toEqual([
    '.hidden: .claude/skills/.hidden/SKILL.md',
    'Shared: 标题 正文',
    'deepest: .claude/skills/1/2/3/deepest/Skill.MD',
    'large: 暂无技能说明',
  ]);
  expect(told(here)).toEqual(told(there));
  const facts = [here, there].map((skills) => [
    skills.find(({ name }) => name === 'large')?.isTooLarge,
    ...skills.flatMap(({ name, agentName, otherFileCount }) =>
      name === 'Shared' ? [agentName, otherFileCount] : [],
    ),
  ]);
  expect(facts).toEqual([
    [true, 'Claude Code · Codex', 0],
    [true, 'Codex · Claude Code', 1],
  ]);
});
