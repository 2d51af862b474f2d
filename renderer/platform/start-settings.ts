import { PRODUCT_SETTINGS } from '@config/product.config';
import { DEFAULT_PREFERENCES } from '@shared/preferences';
import { START_SETTINGS_ID, type StartSettings } from '@shared/start-settings';

/** What the main process wrote into the document: the first picture is right without asking. */
export const startSettings: Readonly<StartSettings> = readStartSettings();

function readStartSettings(): StartSettings {
  // Rules are also tested without a page.
  const text = globalThis.document?.getElementById(START_SETTINGS_ID)?.textContent;
  const { language, theme } = DEFAULT_PREFERENCES;
  return text ? JSON.parse(text) : { language, theme, product: PRODUCT_SETTINGS };
}
