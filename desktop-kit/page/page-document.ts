import { START_SETTINGS_ID, type StartSettings } from '@shared/start-settings';

/** The page's document for a user: language and theme are right before any script has run. */
export function pageDocument(html: string, settings: StartSettings): string {
  // A "<" in a text could end the element.
  const json = JSON.stringify(settings).replaceAll('<', '\\u003c');
  return html
    .replace(/<html[^>]*>/, `<html lang="${settings.language}" data-theme="${settings.theme}">`)
    .replace(
      '</head>',
      () => `<script type="application/json" id="${START_SETTINGS_ID}">${json}</script></head>`,
    );
}

/** The same picture without the application: it is there at once, and fetches the rest meanwhile. */
export function splashDocument(html: string): string {
  return html
    .replace(/<script type="module"([^>]*) src=([^>]+)><\/script>/g, '<link rel="modulepreload"$1 href=$2>')
    .replaceAll('<link rel="stylesheet"', '<link rel="preload" as="style"');
}
