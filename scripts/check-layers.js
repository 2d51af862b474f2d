import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { posix } from 'node:path';
import { parseSync } from 'vite';
import { brokenRule, layerOf } from './layer-rules.js';

const NOT_SOURCES = /^(\.|node_modules$|dist$|sample-server\/content\/files$)/;

/** @type {[string, string[]][]} */
const ALIASES = Object.entries(JSON.parse(readFileSync('tsconfig.json', 'utf8')).compilerOptions.paths);

const breaches = sourceFiles('').flatMap(breachesIn);
if (breaches.length) {
  console.error(`${breaches.join('\n')}\nThe layer table is in scripts/layers.js.`);
  process.exitCode = 1;
}

/**
 * @param {string} folder
 * @returns {string[]}
 */
function sourceFiles(folder) {
  return readdirSync(folder || '.', { withFileTypes: true }).flatMap((entry) => {
    const path = posix.join(folder, entry.name);
    if (NOT_SOURCES.test(path)) return [];
    if (entry.isDirectory()) return sourceFiles(path);
    return /\.(tsx?|js|css)$/.test(path) ? [path] : [];
  });
}

/** @param {string} file */
function breachesIn(file) {
  if (!layerOf(file)) return [`${file}: Its folder is not in the layer table`];
  return specifiersIn(file).flatMap((specifier) => {
    const imported = resolveImport(file, specifier);
    const rule = imported && brokenRule(file, imported);
    return rule ? [`${file}: ${rule} (${specifier})`] : [];
  });
}

/** Lists what a file imports, re-exports or loads on demand. @param {string} file */
function specifiersIn(file) {
  const text = readFileSync(file, 'utf8');
  if (file.endsWith('.css'))
    return [...text.matchAll(/@import\s+["']([^"']+)/g)].map(([, path = '']) => path);
  const { staticImports, staticExports, dynamicImports } = parseSync(file, text).module;
  return [
    ...staticImports.map(({ moduleRequest }) => moduleRequest.value),
    ...staticExports.flatMap(({ entries }) =>
      entries.flatMap(({ moduleRequest }) => moduleRequest?.value ?? []),
    ),
    ...dynamicImports.map(({ moduleRequest: { start, end } }) => text.slice(start + 1, end - 1)),
  ];
}

/**
 * Returns the imported file's path from the repository's root, or undefined for a package.
 * @param {string} importer
 * @param {string} specifier
 */
function resolveImport(importer, specifier) {
  const [name = ''] = specifier.split('?');
  const alias = ALIASES.find(([pattern]) => name.startsWith(pattern.slice(0, -1)));
  if (!alias && !name.startsWith('.')) return undefined;
  const path = alias
    ? posix.join(alias[1].join().slice(0, -1), name.slice(alias[0].length - 1))
    : posix.join(posix.dirname(importer), name);
  if (path.startsWith('node_modules/')) return undefined;
  return ['.ts', '.tsx', '/index.ts'].map((ending) => path + ending).find(existsSync) ?? path;
}
