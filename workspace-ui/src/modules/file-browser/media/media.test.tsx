import { FakeTreeServer, ok } from '@workspace-ui/components/directory-tree/testing/fake-tree-server';
import type { VideoDetails } from '@workspace-ui/components/file-preview/model/preview-media';
import { refusal } from '@workspace-ui/testing/scripted-client';
import { expect, test } from 'vitest';
import { createImageResolver } from './image-resolver';
import { attachVideoDetails, findVideoArtifacts } from './video-details';

const picture = () => new Response(new Uint8Array([1]), { headers: { 'content-type': 'image/png' } });

test('an image is downloaded once, and again after a failure', async () => {
  const server = new FakeTreeServer([]);
  const resolve = createImageResolver(server.client, 'halvet://resources/文 档/docs/guide.md', false);
  await expect(resolve('../img/a%20b.png')).rejects.toThrow();
  server.intercept = picture;
  const sources = await Promise.all([resolve('../img/a b.png?v=2'), resolve('/文 档/img/a%20b.png')]);
  expect(sources).toEqual(Array(2).fill(expect.stringMatching(/^data:image\/png;base64,/)));
  expect(server.queries('content/download')).toEqual(
    Array(2).fill({ uri: 'halvet://resources/文 档/img/a b.png' }),
  );
  for (const source of ['notes.txt', 'file:///etc/a.png']) {
    await expect(resolve(source)).rejects.toThrow('Unsupported image source');
  }
});

test('a path from the root is also looked for in the project', async () => {
  const server = new FakeTreeServer([]);
  server.intercept = (_, { uri }) => (uri === 'halvet://resources/site/images/a.png' ? picture() : undefined);
  const resolve = createImageResolver(server.client, 'halvet://resources/site/docs/guide.md', false);
  await expect(resolve('/images/a.png')).resolves.toMatch(/^data:image/);
  await expect(resolve('images/a.png')).rejects.toThrow();
});

test.each([[['v/a.mp4', 'v/b.mp4', 'v/segment_info.json']], [['v/a.mp4', 'v/1.jpg']]])(
  'a video among %j has no transcript',
  async (files) => {
    expect(await findVideoArtifacts(new FakeTreeServer(files).client, 'halvet://v/a.mp4')).toBeUndefined();
  },
);

test('a video gets its sorted transcript, and a retry loads only the frames that failed', async () => {
  const server = new FakeTreeServer(['v/a.mp4', 'v/f10.jpg', 'v/f2.jpg', 'v/segment_info.json']);
  const segment = (start_time: number, end_time: number) => ({
    start_time,
    end_time,
    content: `at ${start_time}`,
  });
  const info = JSON.stringify({
    audio_segments: [segment(9, 10), segment(5, 4), segment(-1, 2), null, segment(0, 3)],
  });
  const artifacts = await findVideoArtifacts(server.client, 'halvet://v/a.mp4');
  server.intercept = (path, { uri }) => {
    if (path === 'content/read') return ok(info);
    return uri?.endsWith('f2.jpg') ? picture() : refusal(500, 'INTERNAL');
  };
  let details!: VideoDetails;
  await attachVideoDetails(server.client, artifacts!, {}, (next) => (details = next));
  expect(details.segments.map(({ text }) => text)).toEqual(['at 0', 'at 9']);

  for (let attempt = 0; attempt < 2; attempt++) {
    details.onLoadFrames();
    details.onLoadFrames();
    await expect.poll(() => details.framesLoading).toBe(false);
  }
  expect(details.frames).toMatchObject([
    { name: 'f2.jpg', failed: false },
    { name: 'f10.jpg', failed: true },
  ]);
  expect(server.queries('content/download')).toHaveLength(3);
});
