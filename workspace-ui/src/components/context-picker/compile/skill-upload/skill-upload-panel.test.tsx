/*
 * Drops files into the rendered panel, presses the confirm button at once and then checks two
 * things: which requests went out, and whether the upload was reported. The server is a scripted
 * client that gives the same answer to each request, so one `result` has to serve both the lookup
 * and the upload.
 */
import { fireEvent, screen } from '@testing-library/react';
import { renderInProvider } from '@workspace-ui/testing/render-in-provider';
import { scriptedClient } from '@workspace-ui/testing/scripted-client';
import { expect, test, vi } from 'vitest';
import { SkillUploadPanel } from './skill-upload-panel';

/**
 * The default text carries no skill name, so the panel sends the upload without looking for an
 * existing skill first.
 */
const skillFile = (content: BlobPart = '# 技能', name = 'SKILL.md') => new File([content], name);

function upload(files: File[], result: unknown, userId?: string) {
  const { client, requests } = scriptedClient(() => result);
  const onUploaded = vi.fn();
  renderInProvider(<SkillUploadPanel client={client} onCancel={() => {}} onUploaded={onUploaded} />, {
    userId,
  });
  fireEvent.drop(screen.getByRole('button', { name: /拖拽/ }), { dataTransfer: { files } });
  fireEvent.click(screen.getByRole('button', { name: '确定' }));
  return { requests, onUploaded };
}

// The user's id is escaped in the address, so `a b` becomes `a%20b`. Without an id the body has no
// `target_uri`.
test.each([
  ['a b', { target_uri: 'halvet://user/a%20b/skills' }],
  [undefined, {}],
])('the skill of the user %s is stored and its file selected', async (userId, destination) => {
  const { requests, onUploaded } = upload([skillFile()], { root_uri: 'halvet://~/skills/s/' }, userId);
  // `fireEvent.click` does not move the focus, so it is the form that put it on the confirm
  // button.
  expect(document.activeElement?.textContent).toBe('确定');
  await expect.poll(() => onUploaded.mock.lastCall?.[0].uri).toBe('halvet://~/skills/s/SKILL.md');
  expect(requests[0]?.body).toEqual({ data: '# 技能', wait: true, ...destination });
});

test("another person's skill of the same name is replaced only after a question", async () => {
  // The second colon in the description must not keep the name `tides` from being found.
  const skill = skillFile('---\nname: tides\ndescription: Use it: often\n---\n');
  const stored = { root_uri: 'halvet://user/me/skills/tides', isDir: true };
  const { requests, onUploaded } = upload([skill], stored, 'me');
  await screen.findByText(/halvet:.*tides 已存在/);
  // Until the user agrees, only the lookup has been sent.
  expect(requests.map(({ path }) => path)).toEqual(['/fs/stat']);
  fireEvent.click(screen.getByRole('button', { name: '替换' }));
  await expect.poll(() => onUploaded.mock.calls.length).toBe(1);
});

// The number is how many requests may go out: 0 when the file itself is refused, 1 when the
// server's answer is the problem.
test.each<[string, File[], string | RegExp, number, unknown?]>([
  ['another name', [skillFile('x', 'skill.md')], '请选择一个名为 SKILL.md 的文件。', 0],
  ['two files', [skillFile(), skillFile()], '请选择一个名为 SKILL.md 的文件。', 0],
  [
    'a file that is not UTF-8',
    [skillFile(new Uint8Array([0xbc, 0xbc, 0xc4, 0xdc]))],
    '无法读取 SKILL.md，请重新选择文件。',
    0,
  ],
  ['a result that names nothing', [skillFile()], /服务器未确认/, 1],
  ['a result that is refused', [skillFile()], '“上传 skill 文件”失败', 1, { status: 'error' }],
])('%s is no success', async (_, files, message, sent, result = null) => {
  const { requests, onUploaded } = upload(files, result);
  await screen.findByText(message);
  expect([requests.length, onUploaded.mock.calls.length]).toEqual([sent, 0]);
});
