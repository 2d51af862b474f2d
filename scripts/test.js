import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { NODE, run } from './command.js';
import { setUp, setUpDatabaseReader, TO_TEST } from './set-up.js';

const results = mkdtempSync(join(tmpdir(), 'quorindale-test-'));
const total = { passed: 0, failed: 0 };

/**
 * @param {string} title
 * @param {{ ok: boolean, output: string }} outcome
 * @param {{ passed: number, failed: number }} [tests]
 */
function report(title, { ok, output }, tests = { passed: ok ? 1 : 0, failed: ok ? 0 : 1 }) {
  total.passed += tests.passed;
  total.failed += tests.failed;
  console.log(ok ? `✓ ${title}` : `${output.trim()}\n✗ ${title}`);
}

if (!process.stdout.isTTY) process.env.NO_COLOR = '1';

/**
 * @param {string} title
 * @param {string[]} projects
 */
async function runTests(title, projects) {
  const file = join(results, `${projects[0]}.json`);
  const reporters = ['--reporter=minimal', '--reporter=json', `--outputFile.json=${file}`];
  const chosen = projects.map((name) => `--project=${name}`);
  const outcome = await run([...NODE, 'node_modules/vitest/vitest.mjs', 'run', ...chosen, ...reporters]);
  const { numPassedTests = 0, numFailedTests = 0 } = readResult(file);
  // A fault outside of any test counts, too.
  report(title, outcome, { passed: numPassedTests, failed: Math.max(numFailedTests, outcome.ok ? 0 : 1) });
}

/** @param {string} file */
function readResult(file) {
  try {
    return JSON.parse(readFileSync(file, 'utf8'));
  } catch {
    return {};
  }
}

try {
  await setUp(TO_TEST);
  const databaseReader = setUpDatabaseReader();
  const [types, lint] = await Promise.all([
    run([...NODE, 'node_modules/typescript/bin/tsc', '-p', '.']),
    run([...NODE, 'node_modules/@biomejs/biome/bin/biome', 'check', '--error-on-warnings']),
  ]);
  report('Types', types);
  report('Lint and format', lint);
  await runTests('The application as a whole', ['end-to-end']);
  report('The reader of databases', await databaseReader);
  await runTests('Rules and components', ['rules', 'components']);
} catch (error) {
  report('Set-up', { ok: false, output: /** @type {Error} */ (error).message });
} finally {
  rmSync(results, { recursive: true, force: true });
}
console.log(`${total.passed} passed, ${total.failed} failed`);
process.exitCode = total.failed ? 1 : 0;
