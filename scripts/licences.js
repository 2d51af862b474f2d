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
  const read = (/** @type {string} */ name) => readFileSync(join(folder, name), 'utf8').trim();
  const { name, version, license = 'see the text' } = JSON.parse(read('package.json'));
  const texts = readdirSync(folder, { withFileTypes: true })
    .filter((entry) => entry.isFile() && LICENCE_FILE.test(entry.name))
    .map((entry) => read(entry.name));
  return [`## ${name} ${version} (${license})`, ...texts].join('\n\n');
}
