/*
 * Checks that the theme which the preference and the system yield together ends up on the
 * document's root element.
 */
import { cleanup, render } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { AppearanceProvider } from './appearance-provider';

/**
 * Mocks are moved above the imports, so a variable that their factory uses has to be hoisted as
 * well.
 */
const system = vi.hoisted(() => ({ isDark: false }));
vi.mock('./use-media-query', () => ({
  // The query for reduced motion doesn't contain "dark", so it never matches here.
  useMediaQuery: (query: string) => query.includes('dark') && system.isDark,
}));

afterEach(cleanup);

test.each([
  ['system', true, 'dark'],
  ['system', false, 'light'],
  ['light', true, 'light'],
] as const)('the theme "%s" on a dark system (%s) is %s', (theme, isDark, shown) => {
  system.isDark = isDark;
  render(
    <AppearanceProvider language="en-US" theme={theme}>
      {null}
    </AppearanceProvider>,
  );
  expect(document.documentElement.dataset.theme).toBe(shown);
});
