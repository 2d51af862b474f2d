import type { FormItemProps } from 'antd';
import type { ReactNode } from 'react';
import type { RadioGroupConfigProps } from './radio-group-config';
import type { SliderConfigProps } from './slider-config';

export type ParamsValue = Record<string, unknown>;

/** The props that a form item passes to its control. */
export interface ParamsControl {
  value?: unknown;
  onChange?(value: unknown): void;
}

export interface ParamsConfigContext {
  ctx: { isPanelOpen: boolean; closePanel(): void; disabled: boolean };
  item: ParamsConfigItem;
  index: number;
}

export interface ParamsConfigItem {
  /** "ratio", "radio" and "slider" are built in. Any other type is drawn by `render`. */
  type: string;
  /** The dotted path of the value in the record. */
  field: string;
  label?: ReactNode;
  key?: string;
  formItemProps?: FormItemProps;
  componentProps?: RadioGroupConfigProps | SliderConfigProps;
  render?(control: ParamsControl, context: ParamsConfigContext): ReactNode;
  /** Draws the item's entry in the summary. */
  triggerRender?(value: unknown, context: ParamsConfigContext): ReactNode;
  visible?: boolean;
  showInPanel?: boolean;
  showInTrigger?: boolean;
  /** False leaves out the divider before the item's entry in the summary. */
  divider?: boolean;
}

export const itemKey = ({ item, index }: ParamsConfigContext): string => item.key ?? `${item.type}_${index}`;

export function valueAt(record: ParamsValue | undefined, field: string): unknown {
  return field
    .split('.')
    .reduce<unknown>((value, name) => (value as ParamsValue | undefined)?.[name], record);
}
