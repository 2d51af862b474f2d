/*
 * Shows chosen parameters as a summary button and edits them in a popover panel. One record is the
 * source of truth: it fills an inner Ant Design form, and each edit in that form writes the whole
 * form state back to the record. Each item is wrapped in a context that both the panel controls
 * and the summary read. The item's flags decide in which of the two places it appears.
 */
import './params-config.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { Popover, type PopoverProps } from '@ui-base/controls/floating/popover';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { useControllableValue } from '@ui-base/state/use-controllable-value';
import { classNames } from '@ui-base/text/class-names';
import { Form } from 'antd';
import { Fragment, type ReactNode, useEffect, useState } from 'react';
import {
  itemKey,
  type ParamsConfigContext,
  type ParamsConfigItem,
  type ParamsControl,
  type ParamsValue,
  valueAt,
} from './params-item';
import { RadioGroupConfig, type RadioGroupConfigProps } from './radio-group-config';
import { RatioConfig } from './ratio-config';
import { SliderConfig, type SliderConfigProps } from './slider-config';

export interface ParamsConfigProps {
  items?: ParamsConfigItem[];
  value?: ParamsValue;
  defaultValue?: ParamsValue;
  onChange?(value: ParamsValue): void;
  disabled?: boolean;
  disabledReason?: ReactNode;
  popoverProps?: Partial<PopoverProps>;
  className?: string;
  contentWrapperClassName?: string;
}

/** A summary of generation parameters that opens a panel to change them. Put it in a form item of the Sender. */
export function ParamsConfig(props: ParamsConfigProps) {
  const {
    items = [],
    value,
    defaultValue,
    onChange,
    disabled = false,
    disabledReason,
    popoverProps,
    className,
    contentWrapperClassName,
  } = props;
  const block = useBlockClass('sender-params-config');
  const [form] = Form.useForm<ParamsValue>();
  // Control is decided by the presence of the prop, not its value, so passing `value={undefined}`
  // still counts as controlled.
  const [record, setRecord] = useControllableValue({
    isControlled: 'value' in props,
    value,
    defaultValue,
    onChange,
  });
  const [isPanelOpen, setPanelOpen] = useState(false);
  // Carries outside changes of the record into the form. Setting fields this way does not fire
  // `onValuesChange`, so no loop arises.
  useEffect(() => form.setFieldsValue(record ?? {}), [form, record]);

  const ctx = { isPanelOpen, closePanel: () => setPanelOpen(false), disabled };
  // The index is taken before filtering, so it keeps pointing to the item's place in `items` even
  // when earlier ones are invisible.
  const contexts = items
    .map((item, index) => ({ ctx, item, index }))
    .filter(({ item }) => item.visible !== false);
  // `visible: false` removes an item from both places, whereas this flag affects only the panel
  // and `showInTrigger` only the summary.
  const inPanel = contexts.filter(({ item }) => item.showInPanel !== false);
  // A dotted field becomes a nested path: "size.width" turns into ["size", "width"] and is stored
  // as an object inside the record. `formItemProps` comes last and can override the label, name
  // and layout.
  const panel = (
    <div className={classNames(`${block}--panel`, contentWrapperClassName)}>
      {inPanel.map((context) => (
        <Form.Item
          key={itemKey(context)}
          layout="vertical"
          className={`${block}-form-item`}
          label={context.item.label}
          name={context.item.field.split('.')}
          {...context.item.formItemProps}
        >
          {renderControl(context)}
        </Form.Item>
      ))}
    </div>
  );

  // `component={false}` renders no form element, which matters inside another form, since HTML
  // forbids nesting them. `getFieldsValue(true)` returns the whole store, so values of fields
  // without a mounted control survive an edit. In the popover, `disabled` follows `popoverProps`
  // and so cannot be overridden, and the trigger uses `aria-disabled` to stay focusable.
  return (
    <Form
      form={form}
      component={false}
      initialValues={record}
      onValuesChange={() => setRecord(form.getFieldsValue(true))}
    >
      <Tooltip content={disabled && disabledReason}>
        <span>
          <Popover
            trigger="click"
            placement="bottom"
            alignment="start"
            className={`${block}--popover-content-wrapper`}
            content={panel}
            open={isPanelOpen}
            onOpenChange={(open) => setPanelOpen(open && !disabled)}
            {...popoverProps}
            disabled={disabled || !inPanel.length}
          >
            <button
              type="button"
              aria-disabled={disabled}
              className={classNames(`${block}--trigger-wrapper`, disabled && `${block}--disabled`, className)}
            >
              <Summary
                record={record}
                contexts={contexts.filter(({ item }) => item.showInTrigger !== false)}
              />
            </button>
          </Popover>
        </span>
      </Tooltip>
    </Form>
  );
}

ParamsConfig.RatioConfig = RatioConfig;
ParamsConfig.RadioGroupConfig = RadioGroupConfig;
ParamsConfig.SliderConfig = SliderConfig;

/**
 * Called as a function so that the control itself is the direct child of `Form.Item`, which
 * injects `value` and `onChange` into that child. Any type other than the three named here falls
 * through to the item's own `render`.
 */
function renderControl(context: ParamsConfigContext): ReactNode {
  const { type, label, componentProps } = context.item;
  // Only a string can serve as an accessible name, so a label made of elements leaves the slider
  // without one unless `componentProps` supplies it.
  const name = typeof label === 'string' ? label : undefined;
  if (type === 'ratio') return <RatioConfig {...(componentProps as RadioGroupConfigProps)} />;
  if (type === 'radio') return <RadioGroupConfig isFullBgc {...(componentProps as RadioGroupConfigProps)} />;
  if (type === 'slider') return <SliderConfig ariaLabel={name} {...(componentProps as SliderConfigProps)} />;
  return <CustomControl context={context} />;
}

/**
 * Exists as a component to receive the injected props and pass them to a plain render function.
 * Without a `render` it shows nothing.
 */
function CustomControl({ context, value, onChange }: ParamsControl & { context: ParamsConfigContext }) {
  return context.item.render?.({ value, onChange }, context);
}

function Summary({ record, contexts }: { record: ParamsValue | undefined; contexts: ParamsConfigContext[] }) {
  const block = useBlockClass('sender-params-config');
  // Drops entries that have nothing to show, but keeps a numeric 0 from `triggerRender`. By
  // default a value of 0 becomes "0" and stays, while null or undefined becomes an empty string
  // and is left out.
  const entries = contexts.flatMap((context) => {
    const { field, triggerRender } = context.item;
    const value = valueAt(record, field);
    const node = triggerRender ? triggerRender(value, context) : String(value ?? '');
    return node || node === 0 ? { context, node } : [];
  });
  if (!entries.length) return null;
  // A divider belongs to the entry after it. Positions are counted after the empty entries are
  // dropped, so the first one shown never starts with a divider.
  return (
    <span className={`${block}--default-summary`}>
      {entries.map(({ context, node }, position) => (
        <Fragment key={itemKey(context)}>
          {position > 0 && context.item.divider !== false && (
            <span className={`${block}-inline-divider--divider`} />
          )}
          <span>{node}</span>
        </Fragment>
      ))}
    </span>
  );
}
