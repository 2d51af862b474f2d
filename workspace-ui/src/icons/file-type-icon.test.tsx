/*
 * Checks how a file name is resolved to a kind and what the rendered icon carries. The table
 * covers the order of the lookups and their edge cases, while the render tests look at SVG
 * attributes and gradient ids.
 */
import { render } from '@testing-library/react';
import { expect, test } from 'vitest';
import { FileTypeIcon, resolveFileTypeKind } from './file-type-icon';

test.each([
  ['the longest suffix wins', 'app/.eslintrc.json', 'eslint'],
  ['also when it is the only one that is known', 'infra/prod.tfstate.backup', 'terraform'],
  ['else a shorter one', 'report.final.v2.json', 'json'],
  ['a whole name comes before every suffix', 'app/package.json', 'npm'],
  ['but only as a whole', 'my-package.json', 'json'],
  ['in any case of letters', 'Music/Song.MP3', 'audio'],
  ['without a dot', 'Dockerfile', 'docker'],
  ['an address', 'halvet://resources/a%20b/letter.doc', 'word'],
  ['backslashes separate nothing', 'C:\\docs\\a.pdf', 'pdf'],
  ['a directory', 'halvet://resources/docs.pdf/', 'default'],
  ['a name that every object knows', 'constructor', 'default'],
  ['nothing', '', 'default'],
])('%s: %s', (_, name, kind) => expect(resolveFileTypeKind(name)).toBe(kind));

test('an icon without a colour of its own leaves the text colour alone', () => {
  // A size of 0 has to survive, since the default of 16 replaces only `undefined`. Markdown has no
  // tone, so no `style` is set, while `ts` gets the accent tone.
  const { container } = render(
    <>
      {FileTypeIcon('notes.md', { size: 0, className: '' })}
      {FileTypeIcon('main.ts', { className: 'row' })}
    </>,
  );
  const [plain, coloured] = container.querySelectorAll('svg');
  expect(plain?.getAttribute('width')).toBe('0');
  expect(plain?.hasAttribute('style')).toBe(false);
  expect(coloured?.getAttribute('class')).toBe('kx-ui-file-type-icon row');
  expect(coloured?.style.getPropertyValue('--kx-ui-file-type-icon-dark')).toBe('var(--kx-ui-color-accent)');
});

test('each icon with a gradient paints with its own, so that hiding one leaves the others', () => {
  const { container } = render(
    <>
      {FileTypeIcon('next.config.js')}
      {FileTypeIcon('next.config.js')}
    </>,
  );
  const ids = [...container.querySelectorAll('linearGradient')].map(({ id }) => id);
  // Only the diagonal's fill starts with `url`; the upright bars use `currentColor` and are left
  // out.
  const used = [...container.querySelectorAll('[fill^="url"]')].map((band) => band.getAttribute('fill'));
  expect(new Set(ids).size).toBe(2);
  // Both lists follow document order, so each diagonal must point to the gradient of its own icon.
  expect(used).toEqual(ids.map((id) => `url(#${id})`));
});
