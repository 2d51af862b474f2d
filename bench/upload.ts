import { createHash, randomBytes } from 'node:crypto';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { runProcess } from '@desktop-kit/system/child-process';
import { importDriver } from '../end-to-end/import/testing/import-driver';
import { openWorkspace, type Workspace } from '../end-to-end/testing/workspace';
import { median, megabytesOf, report, watchMegabytesOf } from './figures';

const LARGEST_FILE_BYTES = 209_682_432;
const RUNS = 3;

/** Measures the upload of the largest file, compared with a small program that pipes it to the same server. */
export async function benchUpload(folder: string): Promise<void> {
  const workspace = await openWorkspace();
  try {
    workspace.page.setDefaultTimeout(120_000);
    const times = { ours: [] as number[], piped: [] as number[] };
    let [growth, longestCall] = [0, 0];
    for (let run = 0; run < RUNS; run++) {
      // The file browser opens the imported file, and would read one of an unknown type as text.
      const name = `largest-${run}.zip`;
      const content = randomBytes(LARGEST_FILE_BYTES);
      await writeFile(join(folder, name), content);
      times.piped.push(await pipe(workspace, join(folder, name)));
      const upload = await uploadFromDialog(workspace, join(folder, name));
      times.ours.push(upload.milliseconds);
      growth = Math.max(growth, upload.growth);
      longestCall = Math.max(longestCall, upload.longestCall);
      await checkContent(workspace, name, content);
    }
    const [ours, piped] = [median(times.ours), median(times.piped)];
    report(
      'Upload of 200 MB',
      `${ours.toFixed(0)} ms, ${(ours / piped).toFixed(2)} times a program that pipes the file (${piped.toFixed(0)} ms)`,
    );
    report(
      'Meanwhile',
      `the main process grows by ${growth.toFixed(0)} MB, and the page waits at most ${longestCall.toFixed(0)} ms for a call`,
    );
  } finally {
    await workspace.close();
  }
}

async function pipe({ server }: Workspace, file: string): Promise<number> {
  const url = `${server.services.api}/api/v1/resources/temp_upload`;
  const { stdout, stderr } = await runProcess(process.execPath, [
    'bench/pipe-file.js',
    file,
    url,
    server.apiKey,
  ]);
  if (!Number(stdout)) throw new Error(stderr);
  return Number(stdout);
}

/** Measures from the click until the server has the file. */
async function uploadFromDialog(workspace: Workspace, file: string) {
  const { page } = workspace;
  const imports = importDriver(page);
  await imports.open('local');
  await imports.drop([file]);
  await page.waitForSelector('.kx-upload__list li[data-status="pending"]');
  const before = await megabytesOf(workspace);
  const endWatch = watchMegabytesOf(workspace);
  const figures = await page.evaluate(upload);
  const peak = await endWatch();
  await imports.waitForClose();
  return { ...figures, growth: peak - before };
}

/** Runs in the page. Starts the import, and makes one call after the other until the file has arrived. */
async function upload(): Promise<{ milliseconds: number; longestCall: number }> {
  const { ipc } = window.desktop!;
  const started = performance.now();
  document.querySelector<HTMLElement>('.kx-import__buttons .ant-btn-primary')!.click();
  let longestCall = 0;
  while (
    !document.querySelector('.kx-upload__list li:is([data-status="processing"], [data-status="done"])')
  ) {
    if (document.querySelector('.kx-upload__list li[data-status="failed"]'))
      throw new Error('The upload failed');
    const asked = performance.now();
    await ipc.request('preferences.get');
    longestCall = Math.max(longestCall, performance.now() - asked);
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
  return { milliseconds: performance.now() - started, longestCall };
}

async function checkContent({ api }: Workspace, name: string, content: Buffer): Promise<void> {
  const download = await api.send('GET', `/api/v1/content/download?uri=halvet://resources/${name}`);
  const [sent, stored] = [content, Buffer.from(await download.arrayBuffer())].map((bytes) =>
    createHash('sha256').update(bytes).digest('hex'),
  );
  if (sent !== stored) throw new Error('The file arrived changed');
}
