import { uiLanguage } from '@ui-base/language/ui-language';
import type { ComponentType } from 'react';

/** One page of the gallery. */
export interface Family {
  title: string;
  /** Each under its name. An example is a component, so that it can keep a state. */
  examples: Readonly<Record<string, ComponentType>>;
}

/** For an example's own words, which every other text follows when the language changes. */
export const say = (chinese: string, english: string): string => (uiLanguage() === 'en' ? english : chinese);
