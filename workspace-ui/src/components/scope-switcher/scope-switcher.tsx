/*
 * Lays out the levels in a `div` and gives them a locale through `LocaleProvider`. Other `div`
 * props pass through, but `lang` is set after them, so a caller's `lang` has no effect.
 */
import './scope-switcher.css';
import { LocaleProvider, useTranslationRevision } from '@ui-base/language/locale-context';
import { type UiLocale, uiLocale } from '@ui-base/language/ui-language';
import { classNames } from '@ui-base/text/class-names';
import { withMonitoring } from '@workspace-ui/monitoring/with-monitoring';
import type { ComponentProps } from 'react';

export interface ScopeSwitcherProps extends ComponentProps<'div'> {
  locale?: UiLocale;
}

/** A row of levels, each a `ScopeSelector`. */
export const ScopeSwitcher = withMonitoring(function ScopeSwitcherRow({
  locale,
  className,
  ...row
}: ScopeSwitcherProps) {
  // Renders the row again when the translations change, so that `uiLocale()` is read anew for
  // `lang`.
  useTranslationRevision();
  return (
    <LocaleProvider locale={locale}>
      <div {...row} lang={uiLocale()} className={classNames('kx-scope-switcher', className)} />
    </LocaleProvider>
  );
}, 'ScopeSwitcher');
