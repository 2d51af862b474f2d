import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Application } from './application';

/** Returns the application's logs and the page's storage as one text, in which no key may appear. */
export async function storedTexts({ page, dataFolder }: Application): Promise<string> {
  const logFolder = join(dataFolder, 'logs');
  const logs = (await readdir(logFolder)).map((name) => readFile(join(logFolder, name), 'utf8'));
  const storage = page.evaluate(() => JSON.stringify([{ ...localStorage }, { ...sessionStorage }]));
  return (await Promise.all([storage, ...logs])).join();
}
