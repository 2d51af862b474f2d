import { PRODUCT_SETTINGS } from '@config/product.config';
import { DEFAULT_PREFERENCES } from '@shared/preferences';
import { START_SETTINGS_ID, type StartSettings } from '@shared/start-settings';

/** The settings that the main process embedded in the document, so that the first paint needs no IPC call. */
export const startSettings: Readonly<StartSettings> = readStartSettings();

function readStartSettings(): StartSettings {
  // There is no document in unit tests that run in Node.js.
  const text = globalThis.document?.getElementById(START_SETTINGS_ID)?.textContent;
  const { language, theme } = DEFAULT_PREFERENCES;
  return text ? JSON.parse(text) : { language, theme, product: PRODUCT_SETTINGS };
}
