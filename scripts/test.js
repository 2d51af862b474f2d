import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { NODE, run } from './command.js';
import { setUp, setUpDatabaseReader, TO_TEST } from './set-up.js';

const results = mkdtempSync(join(tmpdir(), 'quorindale-test-'));
const total = { passed: 0, failed: 0 };

/**
 * @param {string} title
 * @param {() => Promise<{ ok: boolean, output: string, passed?: number, failed?: number }>} work
 */
async function stage(title, work) {
  const begun = performance.now();
  const { ok, output, passed = ok ? 1 : 0, failed = 0 } = await work();
  total.passed += passed;
  // A failure outside of any test counts, too.
  total.failed += Math.max(failed, ok ? 0 : 1);
  const line = `${title} (${Math.round((performance.now() - begun) / 1000)} s)`;
  console.log(ok ? `✓ ${line}` : `${output.trim()}\n✗ ${line}`);
  return ok;
}

if (!process.stdout.isTTY) process.env.NO_COLOR = '1';

/** @param {string[]} projects */
async function runTests(projects) {
  const file = join(results, `${projects[0]}.json`);
  const reporters = ['--reporter=minimal', '--reporter=json', `--outputFile.json=${file}`];
  const chosen = projects.map((name) => `--project=${name}`);
  const outcome = await run([...NODE, 'node_modules/vitest/vitest.mjs', 'run', ...chosen, ...reporters]);
  const { numPassedTests = 0, numFailedTests = 0 } = readResult(file);
  return { ...outcome, passed: numPassedTests, failed: numFailedTests };
}

/** @param {string} file */
function readResult(file) {
  try {
    return JSON.parse(readFileSync(file, 'utf8'));
  } catch {
    return {};
  }
}

const prepare = () =>
  setUp(TO_TEST).then(
    () => ({ ok: true, output: '' }),
    (error) => ({ ok: false, output: error.message }),
  );

try {
  if (await stage('Set-up', prepare)) {
    const databaseReader = setUpDatabaseReader();
    await Promise.all([
      stage('Types', () => run([...NODE, 'node_modules/typescript/bin/tsc', '-p', '.'])),
      stage('Lint, format, layers and unused code', () => run([...NODE, 'scripts/lint.js'])),
    ]);
    await stage('End-to-end tests', () => runTests(['end-to-end']));
    await stage('Building the database reader', () => databaseReader);
    await stage('Unit and component tests', () => runTests(['rules', 'components']));
  }
} finally {
  rmSync(results, { recursive: true, force: true });
}
console.log(`${total.passed} passed, ${total.failed} failed`);
process.exitCode = total.failed ? 1 : 0;
