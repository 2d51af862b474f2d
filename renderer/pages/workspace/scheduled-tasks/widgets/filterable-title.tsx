import './filterable-title.css';
import { Popover } from '@ui-base/controls/floating/popover';
import { FilterIcon } from '@workspace-ui/icons/interface-icons';
import { Button, Checkbox } from 'antd';
import { useRef, useState } from 'react';
import { useTranslate } from '../frame/text-contexts';

interface FilterableTitleProps<T extends string> {
  title: string;
  /** The accessible name of the filter button. */
  filterLabel: string;
  choices: { value: T; label: string }[];
  applied: readonly T[];
  /** The values to apply when the filter is cleared. */
  unfiltered: readonly T[];
  onApply(values: readonly T[]): void;
}

/**
 * The title of a table column, with a filter button and its panel. The filter button of antd's table can't be
 * reached by keyboard.
 */
export function FilterableTitle<T extends string>({
  title,
  filterLabel,
  choices,
  applied,
  unfiltered,
  onApply,
}: FilterableTitleProps<T>) {
  const { t } = useTranslate();
  const button = useRef<HTMLButtonElement>(null);
  // Undefined while the panel is closed.
  const [pending, setPending] = useState<T[]>();
  const isActive = applied.length !== unfiltered.length;

  const apply = (values: readonly T[]) => {
    onApply(values);
    setPending(undefined);
    button.current?.focus();
  };

  const panel = pending && (
    <div className="kx-column-filter">
      <Checkbox.Group<T> value={pending} options={choices} onChange={setPending} />
      <footer>
        <Button size="small" type="text" onClick={() => apply(unfiltered)}>
          {t('clear', {}, '清空')}
        </Button>
        <Button size="small" type="primary" onClick={() => apply(pending)}>
          {t('confirm', {}, '确定')}
        </Button>
      </footer>
    </div>
  );

  return (
    <span className="kx-filterable-title">
      {title}
      <Popover
        trigger="click"
        placement="bottom"
        ariaLabel={filterLabel}
        content={panel}
        open={pending !== undefined}
        onOpenChange={(isOpen) => setPending(isOpen ? [...applied] : undefined)}
      >
        <Button
          ref={button}
          size="small"
          color={isActive ? 'primary' : 'default'}
          // Another variant would be another element to antd, and the focus would be lost.
          variant="text"
          icon={<FilterIcon width={14} height={14} />}
          aria-label={filterLabel}
          data-active={isActive || undefined}
        />
      </Popover>
    </span>
  );
}
