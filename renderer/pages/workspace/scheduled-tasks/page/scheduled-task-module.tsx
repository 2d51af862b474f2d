/*
 * Puts three context providers around the page, so that components at any depth below can read the
 * locale, the texts and the copy icon without receiving them as props. The remaining props go to
 * the page unchanged.
 */
import type { InterfaceLanguage } from '@shared/preferences';
import { useContext } from 'react';
import { CopyIconContext, type CopyStateIcon } from '../frame/copy-icon-context';
import { LocaleContext, TranslateContext } from '../frame/text-contexts';
import { fillPlaceholders, type Translate } from '../model/translate';
import { ScheduledTaskManagement, type ScheduledTaskManagementProps } from './scheduled-task-management';

export interface ScheduledTaskModuleProps extends ScheduledTaskManagementProps {
  translate?: Translate;
  locale?: InterfaceLanguage;
  copyIcon?: CopyStateIcon;
}

/** The scheduled-task page inside its host's locale, texts and copy icon. */
export function ScheduledTaskModule({
  translate = fillPlaceholders,
  locale = 'zh-CN',
  copyIcon,
  ...page
}: ScheduledTaskModuleProps) {
  // Read above the provider rendered here, so leaving out `copyIcon` keeps the icon of an outer
  // provider, or the context's own default.
  const defaultCopyIcon = useContext(CopyIconContext);
  return (
    <LocaleContext value={locale}>
      <TranslateContext value={translate}>
        <CopyIconContext value={copyIcon ?? defaultCopyIcon}>
          <ScheduledTaskManagement {...page} />
        </CopyIconContext>
      </TranslateContext>
    </LocaleContext>
  );
}
