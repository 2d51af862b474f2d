/*
 * Checks that hex colours become rgba, names are mixed with transparency, and text that could
 * break out of a style falls back to the theme's colour.
 */
import { expect, test } from 'vitest';
import { annotationFillColor, defaultAnnotationTheme } from './annotation-theme';

test.each([
  ['#0f0', 'rgba(0, 255, 0, 0.22)'],
  ['red', 'color-mix(in srgb, red 22%, transparent)'],
  ['red} body{display:none', 'color-mix(in srgb, currentColor 22%, transparent)'],
  ['url(https://a.test/)', 'color-mix(in srgb, currentColor 22%, transparent)'],
])('the fill for %s', (color, fill) => expect(annotationFillColor(color, defaultAnnotationTheme)).toBe(fill));
