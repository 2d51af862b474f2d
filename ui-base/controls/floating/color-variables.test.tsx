/*
 * Checks that `syncColorVariables` copies only the prefixed variables, follows theme changes and
 * removes its copies when stopped.
 */
import { expect, test, vi } from 'vitest';
import { syncColorVariables } from './color-variables';

test('a surface has the colours of its anchor, also after a change of theme, until it goes', async () => {
  document.body.innerHTML = '<main><i></i></main><p></p>';
  const [panel, anchor, surface] = ['main', 'i', 'p'].map(
    (name) => document.querySelector<HTMLElement>(name)!,
  );
  let computed: Record<string, string> = {
    '--kx-ui-color-text-1': 'red',
    '--kx-ui-color-accent': 'blue',
    color: 'red',
  };
  // Mimics the indexed names and `length` that `Array.from` reads. `computed` is looked up on each
  // call, so reassigning it changes the style.
  vi.stubGlobal('getComputedStyle', () => ({
    ...Object.keys(computed),
    length: Object.keys(computed).length,
    getPropertyValue: (name: string) => computed[name],
  }));

  const stop = syncColorVariables(anchor!, surface!);
  const colors = () => surface!.style.cssText;
  expect(colors()).toBe('--kx-ui-color-text-1: red; --kx-ui-color-accent: blue;');
  computed = { '--kx-ui-color-text-1': 'white' };
  // The attribute changes on the anchor's parent, so this also covers the watching of ancestors.
  // The observer reports later, hence the wait.
  panel!.dataset.theme = 'dark';
  await vi.waitFor(() => expect(colors()).toBe('--kx-ui-color-text-1: white;'));
  stop();
  expect(colors()).toBe('');
  vi.unstubAllGlobals();
});
