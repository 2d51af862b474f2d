/*
 * Checks link resolution, heading anchors and the image cache directly, without rendering a
 * document.
 */
import { expect, test, vi } from 'vitest';
import { headingSlug } from './heading-slug';
import { MarkdownImages } from './markdown-images';
import { resolveMarkdownLinkTarget } from './resolve-markdown-link-target';

const PATH = 'halvet://resources/docs/a.md';

// The second row climbs three times, but only `docs` can be left: the host `resources` stays, and
// `b%20c.md` is decoded to `b c.md`.
test.each([
  ['./other.md#top', 'halvet://resources/docs/other.md'],
  ['../../../b%20c.md', 'halvet://resources/b c.md'],
  ['HALVET://user//a/', 'halvet://user/a'],
  ['#top', undefined],
  ['/etc', undefined],
  ['https://x.test/a.md', undefined],
])('the link %s leads to %s', (target, uri) => expect(resolveMarkdownLinkTarget(target, PATH)).toBe(uri));

test.each([
  [' Getting started! ', 'getting-started'],
  ['退款（旧） - v2.0', '退款旧-v20'],
])('the heading "%s" has the anchor %s', (text, slug) => expect(headingSlug(text)).toBe(slug));

test('an image is loaded once, and the release revokes its address and refuses later ones', async () => {
  const revoke = vi.spyOn(URL, 'revokeObjectURL');
  const load = vi.fn(async () => new Blob(['x']));
  const images = new MarkdownImages(load);
  const address = await images.addressOf('p.png');
  expect(await images.addressOf('p.png')).toBe(address);
  for (const source of ['//x.test/a.png', 'https://x.test/a.png', 'data:image/png;base64,AA'])
    expect(await images.addressOf(source)).toBe(source);
  expect(load).toHaveBeenCalledTimes(1);

  // This load is still pending when `release` runs, so its blob meets the released flag and the
  // promise rejects.
  const late = images.addressOf('q.png');
  images.release();
  // One address is revoked, because the sources that the browser loads by itself got no object
  // URL, and neither did the late image.
  expect(revoke.mock.calls).toEqual([[address]]);
  await expect(late).rejects.toThrow('Markdown image unavailable');
});
