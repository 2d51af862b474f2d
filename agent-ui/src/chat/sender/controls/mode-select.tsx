/*
 * Lets the user choose one mode from a dropdown that has a title and an optional link to
 * documentation. The current value comes from a controllable state; the matching option is looked
 * up on each render and drives both the trigger and the check mark. antd's `Select` handles
 * opening and choosing, while the render functions here supply the look.
 */
import './controls.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { useAgenticTranslation } from '@agent-ui/chat/texts/agentic-locale';
import { useControllableValue } from '@ui-base/state/use-controllable-value';
import { Select } from 'antd';
import type { ReactNode } from 'react';
import { CheckIcon, ChevronDownIcon, GuideIcon } from '../sender-icons';

export interface ModeSelectOption<T> {
  value: T;
  label: ReactNode;
  icon?: ReactNode;
}

export interface ModeSelectProps<T> {
  options?: ModeSelectOption<T>[];
  value?: T;
  defaultValue?: T;
  onChange?(value: T): void;
  title?: ReactNode;
  docUrl?: string;
}

export function ModeSelect<T extends string | number>(props: ModeSelectProps<T>) {
  const { options = [], value, defaultValue, onChange, title, docUrl } = props;
  const t = useAgenticTranslation('modeSelect');
  const block = useBlockClass('sender-mode-select');
  // Passing `value` at all makes the select controlled, even when it is undefined.
  const [current, choose] = useControllableValue({
    isControlled: 'value' in props,
    value,
    defaultValue,
    onChange,
  });
  // Undefined if no option has the current value, in which case the trigger's label stays empty.
  // If two options share a value, the first one wins.
  const chosen = options.find((option) => option.value === current);

  // Shared by the trigger and the rows, so a chosen mode looks the same in both.
  const iconAndLabel = ({ icon, label }: ModeSelectOption<T>) => (
    <>
      {icon && <span className={`${block}--option-icon`}>{icon}</span>}
      <span className={`${block}--option-label`}>{label}</span>
    </>
  );
  // antd passes in its finished option list, which has to be rendered here or the dropdown would
  // have nothing to choose from.
  const popup = (menu: ReactNode) => (
    <div className={`${block}--dropdown-container`}>
      <div className={`${block}--dropdown-header`}>
        <span className={`${block}--dropdown-title`}>{title ?? t('title')}</span>
        {docUrl && (
          <a className={`${block}--guide-link`} href={docUrl} target="_blank" rel="noreferrer">
            <GuideIcon className={`${block}--guide-icon`} />
            {t('docLinkLabel')}
          </a>
        )}
      </div>
      <div className={`${block}--dropdown-menu`}>{menu}</div>
    </div>
  );

  // Rows compare `data` with `chosen` by identity, so both must come from the same `options`
  // array. Other rows still render a check icon and pass it `hidden`, a visibility that keeps the
  // space of an element, so the rows line up.
  return (
    <div className={`${block}--mode-selector-container`}>
      <Select<T, ModeSelectOption<T>>
        aria-label={t('title')}
        className={`${block}-select-config--select-config ${block}--mode-selector`}
        classNames={{ popup: { root: `${block}-select-config--popup-wrapper` } }}
        placement="bottomLeft"
        popupMatchSelectWidth={false}
        options={options}
        value={current}
        onChange={choose}
        suffix={<ChevronDownIcon className={`${block}--subffix-svg`} />}
        labelRender={() => (
          <span className={`${block}--trigger-value`}>{chosen && iconAndLabel(chosen)}</span>
        )}
        popupRender={popup}
        optionRender={({ data }) => (
          <span className={`${block}--option-row`}>
            <span className={`${block}--option-left`}>{iconAndLabel(data)}</span>
            <CheckIcon
              className={`${block}--check-icon`}
              visibility={data === chosen ? undefined : 'hidden'}
            />
          </span>
        )}
      />
    </div>
  );
}
