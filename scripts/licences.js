import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

const LICENCE_FILE = /^(licen[cs]e|copying|notice)/i;

/** Collects the packages that end up in bundles. Vite's own list would miss those that only workers import. */
export class ShippedPackages {
  /** @type {Set<string>} */
  #folders = new Set();

  /** @returns {import('vite').Plugin} */
  plugin() {
    return {
      name: 'shipped-packages',
      renderChunk: (_code, { moduleIds }) => {
        for (const id of moduleIds) {
          const folder = /^[^\0]*\/node_modules\/(?:@[^/]+\/)?[^/]+/.exec(id.replaceAll('\\', '/'))?.[0];
          if (folder) this.#folders.add(folder);
        }
      },
    };
  }

  /** Returns a markdown document with each package's name, version and licence text. */
  licences() {
    const sections = new Set([...this.#folders].map(describePackage));
    return ['# Licences of the bundled packages', ...[...sections].sort()].join('\n\n');
  }
}

/** @param {string} folder */
function describePackage(folder) {
  const read = (/** @type {string} */ path) => readFileSync(path, 'utf8').trim();
  const { name, version, license = 'see the text' } = JSON.parse(read(join(folder, 'package.json')));
  return [`## ${name} ${version} (${license})`, ...licenceFilesIn(folder, 1).map(read)].join('\n\n');
}

/**
 * Also looks into subfolders, where fonts and decoders have licences of their own.
 * @param {string} folder
 * @param {number} depth
 * @returns {string[]}
 */
function licenceFilesIn(folder, depth) {
  return readdirSync(folder, { withFileTypes: true }).flatMap((entry) => {
    const path = join(folder, entry.name);
    if (entry.isDirectory()) return depth ? licenceFilesIn(path, depth - 1) : [];
    return LICENCE_FILE.test(entry.name) ? [path] : [];
  });
}
