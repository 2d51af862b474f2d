import type { InterfaceLanguage, ThemePreference } from './preferences';
import type { ProductSettings } from './product-settings';

/** Settings embedded in the HTML document, available before the first IPC call. Must hold no secrets. */
export interface StartSettings {
  language: InterfaceLanguage;
  theme: ThemePreference;
  product: Readonly<ProductSettings>;
}

/** Id of the element that holds the settings as JSON. */
export const START_SETTINGS_ID = 'start-settings';
