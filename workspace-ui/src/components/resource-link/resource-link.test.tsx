/*
 * Checks that a valid address becomes the link's href and reaches the host on a click, while an
 * invalid one leaves an anchor that calls nothing.
 */
import { cleanup, fireEvent, render } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { ResourceLink } from './resource-link';

afterEach(cleanup);

test.each([
  [' halvet://resources/a ', 'halvet://resources/a'],
  ['https://example.com/', 'https://example.com/'],
  ['javascript:alert(1)', null],
  ['halvet:// a', null],
])('%j leads to %j', (uri, target) => {
  const onOpenUri = vi.fn();
  const { container } = render(<ResourceLink uri={uri} onOpenUri={onOpenUri} />);
  const link = container.querySelector('a')!;
  expect(link.getAttribute('href')).toBe(target);
  // The click must not navigate the page.
  expect(fireEvent.click(link)).toBe(target === null);
  // The host gets the address as it was passed in, spaces included; only the href is trimmed.
  expect(onOpenUri.mock.calls).toEqual(target ? [[uri]] : []);
});
