/*
 * Supplies the colours and opacities of annotations in two forms. Inline styles and SVG take the
 * var() strings, while code that needs concrete values reads the theme from an element once and
 * derives fill and border colours from it. Colours from outside pass a check before they are built
 * into style text.
 */
import { clamp } from '@ui-base/numbers/clamp';

export interface AnnotationTheme {
  color: string;
  fillOpacity: number;
  borderOpacity: number;
}

export const defaultAnnotationTheme: Readonly<AnnotationTheme> = {
  color: 'currentColor',
  fillOpacity: 0.22,
  borderOpacity: 0.72,
};

const COLOR_PROPERTY = '--agentic-file-viewer-annotation-color';
const FILL_PROPERTY = '--agentic-file-viewer-annotation-fill-opacity';
const BORDER_PROPERTY = '--agentic-file-viewer-annotation-border-opacity';

// For inline styles and SVG attributes, where the style engine resolves the properties itself.
export const annotationColorValue = `var(${COLOR_PROPERTY}, rgb(var(--primary-6)))`;
export const annotationFillOpacityValue = `var(${FILL_PROPERTY}, ${defaultAnnotationTheme.fillOpacity})`;
export const annotationBorderOpacityValue = `var(${BORDER_PROPERTY}, ${defaultAnnotationTheme.borderOpacity})`;

/**
 * Lets common notations through without CSS.supports, which does not exist outside a browser.
 */
const COLOR_PATTERN = /^(#[\da-f]{3,8}|(rgb|hsl)a?\([^)]*\)|[a-z]+)$/i;

/** Returns `color` if it is a colour and safe to put into style text, else `fallback`. */
export function sanitizeAnnotationColor(color: string | undefined, fallback = 'currentColor'): string {
  // These characters could end the declaration and begin another rule, so they are refused before
  // any other check: "red} body{display:none" yields the fallback.
  if (!color || /[;{}]/.test(color)) return fallback;
  return COLOR_PATTERN.test(color) || globalThis.CSS?.supports('color', color) ? color : fallback;
}

/** Reads the computed style: call it once per drawing pass, not per annotation. */
export function readAnnotationTheme(element?: Element | null): AnnotationTheme {
  // A copy, so that a caller who changes it leaves the shared defaults alone.
  if (!element) return { ...defaultAnnotationTheme };
  const style = getComputedStyle(element);
  // A custom property that is not set reads as an empty string, which leads to the defaults here.
  return {
    color: sanitizeAnnotationColor(style.getPropertyValue(COLOR_PROPERTY).trim()),
    fillOpacity: clampOpacity(style.getPropertyValue(FILL_PROPERTY), defaultAnnotationTheme.fillOpacity),
    borderOpacity: clampOpacity(
      style.getPropertyValue(BORDER_PROPERTY),
      defaultAnnotationTheme.borderOpacity,
    ),
  };
}

export function annotationFillColor(color: string | undefined, theme: AnnotationTheme): string {
  // An annotation without a usable colour of its own takes the theme's.
  return mixColorWithOpacity(sanitizeAnnotationColor(color, theme.color), theme.fillOpacity);
}

export function annotationBorderColor(color: string | undefined, theme: AnnotationTheme): string {
  return mixColorWithOpacity(sanitizeAnnotationColor(color, theme.color), theme.borderOpacity);
}

function clampOpacity(text: string, fallback: number): number {
  // "1.5" is clamped to 1, and text without a leading number gives the fallback.
  const opacity = Number.parseFloat(text);
  return Number.isFinite(opacity) ? clamp(opacity, 0, 1) : fallback;
}

function mixColorWithOpacity(color: string, opacity: number): string {
  const channels = parseHexColor(color);
  // Only hex colours of three or six digits are split into channels; names, functions and hex with
  // alpha are left to color-mix.
  if (channels) return `rgba(${channels.join(', ')}, ${opacity})`;
  // Rounding removes floating-point noise: 0.07 * 100 is 7.000000000000001 and becomes 7.
  return `color-mix(in srgb, ${color} ${Number((opacity * 100).toFixed(6))}%, transparent)`;
}

function parseHexColor(color: string): number[] | undefined {
  const digits = /^#([\da-f]{3}|[\da-f]{6})$/i.exec(color)?.[1];
  if (!digits) return undefined;
  // Doubles each digit of the short form: "0f0" becomes "00ff00", which is read in pairs as 0,
  // 255, 0.
  const full = digits.length === 3 ? digits.replace(/./g, '$&$&') : digits;
  return [0, 2, 4].map((start) => Number.parseInt(full.slice(start, start + 2), 16));
}
