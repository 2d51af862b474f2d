import type { InterfaceLanguage, ThemePreference } from './preferences';
import type { ProductSettings } from './product-settings';

/** What the page knows before it has asked for anything, written into its document. Never a secret. */
export interface StartSettings {
  language: InterfaceLanguage;
  theme: ThemePreference;
  product: Readonly<ProductSettings>;
}

/** Id of the element that holds them as JSON. */
export const START_SETTINGS_ID = 'start-settings';
