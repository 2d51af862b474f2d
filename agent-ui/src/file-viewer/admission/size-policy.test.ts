/*
 * Checks how file sizes turn into admissions, both for declared sizes and for sizes that must be
 * probed, and that bad overrides fail when the policy is built.
 */
import { expect, test, vi } from 'vitest';
import { ContentResource } from '../readers/content-resource';
import type { AssessmentContext } from './preview-admission';
import { createSizePolicy } from './size-policy';

/**
 * The svg entry replaces only the soft limit; its hard limit stays 20.
 */
const LIMITS = { softBytes: 10, hardBytes: 20, byExtension: { svg: { softBytes: 2 } } };
const EXTENSIONS = ['png', 'svg'];
const content = (length: number) => new ContentResource({ kind: 'bytes', bytes: new Uint8Array(length) });
const context = (own: Partial<AssessmentContext>) => ({
  env: { isMobile: false },
  fileType: 'image',
  ...own,
});

// Both limits are inclusive: 10 is still full and 20 still only asks. The two svg rows have 3
// bytes, over svg's limit of 2 but far below the general 10.
test.each([
  [{ size: 10 }, undefined, 'full'],
  [{ size: 11 }, undefined, 'confirm'],
  [{ size: 20 }, undefined, 'confirm'],
  [{ size: 21 }, undefined, 'download'],
  [{ size: 21 }, { bytes: 5 }, 'partial'],
  [{ size: 3, fileName: 'dir/A.SVG' }, undefined, 'confirm'],
  [{ size: 3, mimeType: 'image/svg+xml; x=y' }, undefined, 'confirm'],
])('%j with the partial limit %j is admitted as %s', async (own, partial, mode) => {
  const policy = createSizePolicy(EXTENSIONS, LIMITS, undefined, partial, { 'image/svg+xml': 'svg' });
  expect((await policy.assess(content(own.size), context(own))).mode).toBe(mode);
});

test('an unknown size is probed one byte past the soft limit, and the hard limit then guards the read', async () => {
  const reader = content(30);
  // Hides the real size of 30 bytes, so the policy has to read the head.
  vi.spyOn(reader, 'getMeta').mockResolvedValue({
    fileName: undefined,
    fileSize: undefined,
    mimeType: undefined,
  });
  const head = vi.spyOn(reader, 'getHeadBytes');
  // The probe sees 11 bytes, which is over 10 but not over 20, hence a confirmation rather than a
  // download.
  expect((await createSizePolicy(EXTENSIONS, LIMITS).assess(reader, context({}))).mode).toBe('confirm');
  expect(head).toHaveBeenCalledWith(11);
  await expect(reader.getBlob()).rejects.toMatchObject({ downloadReason: 'oversized' });
});

test.each([
  [{ softBytes: 21 }, 'softBytes must not exceed hardBytes'],
  [{ hardBytes: 20.5 }, 'non-negative safe integers'],
  [{ byExtension: { '.GIF': {} } }, 'Unsupported file size extension: .GIF'],
])('the override %j is refused at once', (overrides, message) => {
  // A soft limit of 21 clashes with the inherited hard limit of 20.
  expect(() => createSizePolicy(EXTENSIONS, LIMITS, overrides)).toThrow(message);
});
