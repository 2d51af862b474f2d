import { START_SETTINGS_ID, type StartSettings } from '@shared/start-settings';

/** Builds the page's HTML with the user's language and theme, so both are right before any script runs. */
export function pageDocument(html: string, settings: StartSettings): string {
  // A "<" in a string could close the script element.
  const json = JSON.stringify(settings).replaceAll('<', '\\u003c');
  return html
    .replace(/<html[^>]*>/, `<html lang="${settings.language}" data-theme="${settings.theme}">`)
    .replace(
      '</head>',
      () => `<script type="application/json" id="${START_SETTINGS_ID}">${json}</script></head>`,
    );
}

// In seconds. Longer than a start takes, even a slow one.
const SPLASH_LIFETIME = 11;

/**
 * Builds the splash: the same markup without the application, which paints at once and preloads the rest. It
 * reloads itself if it stays, because the server then has the reason.
 */
export function splashDocument(html: string): string {
  return html
    .replace('<head>', `<head><meta http-equiv="refresh" content="${SPLASH_LIFETIME}">`)
    .replace(/<script type="module"([^>]*) src=([^>]+)><\/script>/g, '<link rel="modulepreload"$1 href=$2>')
    .replaceAll('<link rel="stylesheet"', '<link rel="preload" as="style"');
}
