import { render, waitFor } from '@testing-library/react';
import { expect, test } from 'vitest';
import { ShadowContentView } from './shadow-content';

test('a long document arrives in slices, and whole when it is left early', async () => {
  const root = document.createElement('article');
  const numbers = Array.from({ length: 900 }, (_, index) => String(index));
  root.append(...numbers.map((text) => Object.assign(document.createElement('p'), { textContent: text })));
  const shown = () => [...root.children].map((block) => block.textContent);
  const content = { root, sheets: [] };

  const { unmount } = render(<ShadowContentView content={content} />);
  expect(shown().length).toBeLessThan(300);
  unmount();
  expect(shown()).toEqual(numbers);

  render(<ShadowContentView content={content} />);
  await waitFor(() => expect(shown()).toEqual(numbers));
});
