import { posix } from 'node:path';
import { LAYERS, OPEN_TO_TESTS } from './layers.js';

/**
 * Returns the entry of the layer table that a file belongs to, or undefined for a folder that isn't listed.
 * @param {string} file A path from the repository's root, with forward slashes.
 */
export function layerOf(file) {
  const direct = posix.join(posix.dirname(file), '*');
  if (direct in LAYERS) return direct;
  return Object.keys(LAYERS)
    .filter((folder) => contains(folder, file))
    .sort((a, b) => b.length - a.length)[0];
}

/**
 * Returns the rule that an import breaks, or undefined when it is allowed.
 * @param {string} importer
 * @param {string} imported
 */
export function brokenRule(importer, imported) {
  const layer = layerOf(importer);
  if (!layer) return undefined;
  const isTest = isTestCode(importer);
  if (!isTest && isTestCode(imported) && !contains('bench', importer)) {
    return 'Product code may not import test support';
  }
  const allowed = [...(LAYERS[layer] ?? []), ...(isTest ? [...OPEN_TO_TESTS, packageOf(importer)] : [])];
  if (isTest && isTestCode(imported)) allowed.push(...allowed.map(packageOf));
  const target = layerOf(imported);
  if (target === layer || allowed.some((entry) => entry === target || contains(entry, imported)))
    return undefined;
  return `The layer "${layer}" may not import "${target ?? posix.dirname(imported)}"`;
}

const contains = (/** @type {string} */ folder, /** @type {string} */ file) => file.startsWith(`${folder}/`);

const isTestCode = (/** @type {string} */ file) => /(^|\/)testing\/|\.test\.tsx?$|^end-to-end\//.test(file);

const packageOf = (/** @type {string} */ path) => /^(src\/)?[^/]+/.exec(path)?.[0] ?? path;
