import type { RemoteMachine } from '@shared/machines';
import { fake } from '@testing/fake';
import { expect, test } from 'vitest';
import { remoteFolder } from './remote-folder';

test('paths that would lead out of the target are left out', async () => {
  const paths = ['../../agent/skills/x/SKILL.md', 'a/ .. /b.md', 'a//b.md', './c.md', 'a/..b/c.md'];
  const data = { ok: true, files: paths.map((relPath) => ({ relPath, absPath: `/w/${relPath}` })) };
  const service = { execPythonJson: async () => ({ ok: true as const, data }) };
  expect(await remoteFolder({ machine: fake<RemoteMachine>({}), service }, '/w', {}).list()).toMatchObject({
    files: [{ relPath: 'a/..b/c.md' }],
    leftOut: { name: { count: 4 } },
  });
});
