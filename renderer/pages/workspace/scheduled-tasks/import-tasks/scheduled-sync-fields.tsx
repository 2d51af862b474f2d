/*
 * Draws a number box joined to a unit picker, with one line of text beneath them. The text and the
 * unit come in as props and each edit goes out through a callback, so the parent must feed the new
 * value back or the field won't change. On each render the text is checked with
 * `toSyncIntervalMinutes`, and a failed check puts the range message where the hint was. With sync
 * off, only the token notice or nothing at all is left.
 */
import { Input, Select, Space } from 'antd';
import { type KeyboardEvent, useId } from 'react';
import { useTranslate } from '../frame/text-contexts';
import type { Translate } from '../model/translate';
import {
  maxSyncIntervalValue,
  type SyncIntervalUnit,
  SyncIntervalUnits,
  stepSyncInterval,
  syncIntervalUnitLabel,
  toSyncIntervalMinutes,
} from './sync-interval';

interface ScheduledSyncFieldsProps {
  /**
   * Raw text rather than a number, so that empty or half-typed input survives between renders.
   */
  value: string;
  unit: SyncIntervalUnit;
  isScheduledSyncEnabled?: boolean;
  isDisabled?: boolean;
  /** Replaces the description with a hint about the cost in tokens. */
  shouldShowTokenConsumptionHint?: boolean;
  description?: string;
  translate?: Translate;
  onValueChange(value: string): void;
  onUnitChange(unit: SyncIntervalUnit): void;
}

/**
 * A key that isn't listed gives undefined, and `stepByKey` then leaves the event to the browser.
 */
const STEPS: Partial<Record<string, number>> = { ArrowUp: 1, ArrowDown: -1 };

/** The number and the unit of a sync interval. */
export function ScheduledSyncFields({
  value,
  unit,
  isScheduledSyncEnabled = true,
  isDisabled,
  shouldShowTokenConsumptionHint = false,
  description,
  translate,
  onValueChange,
  onUnitChange,
}: ScheduledSyncFieldsProps) {
  const surrounding = useTranslate();
  const t = translate ?? surrounding.t;
  const hintId = useId();

  // This return must stay below the hooks, because React needs them to run in the same order when
  // sync is switched on or off.
  if (!isScheduledSyncEnabled) {
    if (!shouldShowTokenConsumptionHint) return null;
    return (
      <p className="kx-scheduled-sync__hint">
        {t('scheduled_sync_extra_token_notice', {}, '注意，将产生额外Token消耗')}
      </p>
    );
  }

  const label = t('edit_sync_interval', {}, '编辑定时周期');
  // An empty field reads as 1 in the sentence, so the hint never has a gap where the number
  // belongs.
  const hint = shouldShowTokenConsumptionHint
    ? t(
        'scheduled_sync_interval_with_token_hint',
        { count: value || '1', unit: syncIntervalUnitLabel(unit, t) },
        '每{count}{unit}检查该资源，并导入最新内容（将产生额外Token消耗）',
      )
    : description;
  // Empty text isn't marked as an error, although it has no valid interval either. For hours the
  // maximum is 2,880,000 / 60 = 48,000, so "48000" passes, while "48001", "0" and "1.5" are
  // marked.
  const isInvalid = value !== '' && toSyncIntervalMinutes(value, unit) === undefined;
  const rangeHint = t(
    'sync_interval_whole_number',
    { max: maxSyncIntervalValue(unit) },
    '请输入 1 到 {max} 之间的整数',
  );
  const stepByKey = (event: KeyboardEvent) => {
    const step = STEPS[event.key];
    if (!step) return;
    // Keeps the caret from jumping to the start or end of the text on an arrow key.
    event.preventDefault();
    // Empty text counts as 0, so ArrowUp gives "1", and ArrowDown gives -1, which is raised to
    // "1".
    onValueChange(stepSyncInterval({ value, unit }, step));
  };

  return (
    <>
      <Space.Compact className="kx-scheduled-sync__interval">
        <Input
          role="spinbutton"
          inputMode="numeric"
          aria-label={label}
          aria-describedby={hint || isInvalid ? hintId : undefined}
          aria-invalid={isInvalid || undefined}
          status={isInvalid ? 'error' : undefined}
          aria-valuemin={1}
          aria-valuemax={maxSyncIntervalValue(unit)}
          aria-valuenow={value && !isInvalid ? Number(value) : undefined}
          value={value}
          disabled={isDisabled}
          onChange={(event) => onValueChange(event.target.value.trim())}
          onKeyDown={stepByKey}
        />
        <Select
          aria-label={label}
          popupMatchSelectWidth={false}
          value={unit}
          options={SyncIntervalUnits.map((each) => ({ value: each, label: syncIntervalUnitLabel(each, t) }))}
          disabled={isDisabled}
          onChange={(next) => onUnitChange(next)}
        />
      </Space.Compact>
      {(hint || isInvalid) && (
        <p id={hintId} className="kx-scheduled-sync__hint" data-failed={isInvalid || undefined}>
          {isInvalid ? rangeHint : hint}
        </p>
      )}
    </>
  );
}
