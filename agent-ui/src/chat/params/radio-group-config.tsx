/*
 * Wraps antd's radio group so that options may be bare values, carry a tooltip or be drawn by the
 * caller. Layout choices become class names and a CSS variable for the stylesheet, and the
 * remaining props go to antd's group untouched.
 */
import './params-config.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { classNames } from '@ui-base/text/class-names';
import { Radio, type RadioGroupProps } from 'antd';
import type { CSSProperties, ReactNode } from 'react';

export interface RadioOption {
  /**
   * Also serves as the React key, so it must be unique within the group.
   */
  value: string | number;
  label?: ReactNode;
  disabled?: boolean;
  tip?: ReactNode;
}

export interface RadioGroupConfigProps extends Omit<RadioGroupProps, 'options'> {
  options?: (RadioOption | string | number)[];
  /**
   * Replaces the label inside the button; the tooltip from `tip` still wraps the result.
   */
  renderOption?(option: RadioOption): ReactNode;
  /** Draws one track behind all options. */
  isFullBgc?: boolean;
  autoWrap?: boolean;
  /**
   * Reaches the stylesheet as `--count`, which a `--count` in `style` overrides.
   */
  countPerLine?: number;
  disabledReason?: ReactNode;
}

export function RadioGroupConfig({
  options = [],
  renderOption,
  isFullBgc,
  autoWrap = true,
  countPerLine = 3,
  disabledReason,
  className,
  style,
  ...group
}: RadioGroupConfigProps) {
  const block = useBlockClass('sender-params-config-radio-group-config');
  // The option 5 becomes `{ value: 5, label: 5 }`. An object without a label isn't given one.
  const entries = options.map(
    (option): RadioOption => (typeof option === 'object' ? option : { value: option, label: option }),
  );
  return (
    <Tooltip content={group.disabled && disabledReason}>
      <div>
        <Radio.Group
          {...group}
          className={classNames(
            `${block}--radio-group-config`,
            isFullBgc && `${block}--full-bgc`,
            autoWrap && `${block}--auto-wrap`,
            className,
          )}
          style={{ '--count': countPerLine, ...style } as CSSProperties}
        >
          {entries.map((option) => (
            <Radio.Button key={option.value} value={option.value} disabled={option.disabled}>
              <Tooltip content={option.tip}>
                <span>{renderOption ? renderOption(option) : option.label}</span>
              </Tooltip>
            </Radio.Button>
          ))}
        </Radio.Group>
      </div>
    </Tooltip>
  );
}
