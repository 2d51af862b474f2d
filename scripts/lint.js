import { NODE, run } from './command.js';

const checks = await Promise.all([
  run([...NODE, 'node_modules/@biomejs/biome/bin/biome', 'check', '--error-on-warnings']),
  run([...NODE, 'scripts/check-layers.js']),
  run([...NODE, 'node_modules/knip/bin/knip.js', '--no-progress']),
]);
for (const { ok, output } of checks) {
  if (ok) continue;
  console.error(output.trim());
  process.exitCode = 1;
}
