import { uiLanguage } from '@ui-base/language/ui-language';
import type { ComponentType } from 'react';

/** One page of the gallery. */
export interface Family {
  title: string;
  /** The examples by name. Each is a component, so that it can have state. */
  examples: Readonly<Record<string, ComponentType>>;
}

/** Picks an example's own text in the current language. */
export const say = (chinese: string, english: string): string => (uiLanguage() === 'en' ? english : chinese);
