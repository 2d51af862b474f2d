import { readdirSync } from 'node:fs';
import { expect, test } from 'vitest';
import { sharedGallery } from './testing/shared-by-file';

const gallery = sharedGallery();
const families = readdirSync('gallery/families').flatMap((file) => /^(.*)\.tsx$/.exec(file)?.[1] ?? []);

test.each(families)('the gallery shows %s without an uncaught error', async (family) => {
  const errors: unknown[] = [];
  gallery.page.on('pageerror', (error) => errors.push(error));
  await gallery.show(family);
  expect(errors).toEqual([]);
});
