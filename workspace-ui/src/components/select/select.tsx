/*
 * Renders a single or multiple select as a trigger plus a popover that exists only while the list
 * is open. useSelectState owns the values and the open flag, and the trigger, the listbox and the
 * keyboard handlers change them only through the functions it returns. Options are read from the
 * children, matched to the values and shown in the trigger, while a choice in the list comes back
 * through SelectContext. The trigger, frame and panel refs tie the parts together for focus,
 * positioning and outside detection.
 */
import './select.css';
import '@ui-base/theme/visually-hidden.css';
import { useEscapeLayer } from '@ui-base/controls/floating/escape-layers';
import { PopoverSurface, type PopoverSurfaceProps } from '@ui-base/controls/floating/popover-surface';
import { useOutside } from '@ui-base/controls/floating/use-outside';
import { useUiLocale } from '@ui-base/language/locale-context';
import type { UiLocale } from '@ui-base/language/ui-language';
import { classNames } from '@ui-base/text/class-names';
import {
  type AriaAttributes,
  type ComponentProps,
  type CSSProperties,
  type ReactNode,
  type Ref,
  useId,
  useRef,
} from 'react';
import { SELECT_LABELS } from './select-labels';
import { SelectListbox, type SelectListProps } from './select-listbox';
import { SelectContext } from './select-option';
import { collectSelectOptions, type SelectOptionRecord } from './select-options';
import { type SelectLookProps, SelectTrigger, selectedContent } from './select-trigger';
import { useSelectKeyboard } from './use-select-keyboard';
import { type SelectStateOptions, useSelectState } from './use-select-state';
import { useSelectedOptions } from './use-selected-options';

/** The state passed to a custom trigger. */
interface SelectTriggerState {
  triggerRef: Ref<HTMLButtonElement>;
  /**
   * A custom trigger has to spread these on its button and attach triggerRef to it, because
   * opening, keyboard handling and the return of focus depend on both.
   */
  triggerProps: ComponentProps<'button'>;
  content: ReactNode;
  selected: readonly SelectOptionRecord[];
  open: boolean;
}

type TriggerAttributes = AriaAttributes &
  Pick<ComponentProps<'button'>, 'id' | 'name' | 'tabIndex' | 'onClick' | 'onKeyDown' | 'onFocus' | 'onBlur'>;

export interface SelectProps extends SelectStateOptions, SelectListProps, SelectLookProps, TriggerAttributes {
  status?: 'error';
  renderTrigger?(state: SelectTriggerState): ReactNode;
  popupClassName?: string;
  popupStyle?: CSSProperties;
  placement?: PopoverSurfaceProps['placement'];
  alignment?: PopoverSurfaceProps['alignment'];
  locale?: UiLocale;
}

/** A choice of one or several values from a list. */
export function Select(props: SelectProps) {
  const { multiple = false, disabled = false, variant = 'input', renderTrigger } = props;
  const uid = useId();
  // The listbox also receives this id, so a caller's own id has to reach it as well as the button.
  const triggerId = props.id ?? `${uid}-trigger`;
  const listId = `${uid}-listbox`;
  const labels = SELECT_LABELS[useUiLocale(props.locale)];

  const trigger = useRef<HTMLButtonElement>(null);
  const frame = useRef<HTMLSpanElement>(null);
  const panel = useRef<HTMLElement>(null);
  const hasFrame = variant === 'input' && !renderTrigger;
  // The popover lines up with the whole frame in the input variant. Other variants and custom
  // triggers leave the frame ref unused, so the button is the anchor.
  const anchor = hasFrame ? frame : trigger;

  const state = useSelectState(trigger, props);
  const { values, open, setOpen, close, choose } = state;
  const selected = useSelectedOptions(collectSelectOptions(props.children), values);
  const keyboard = useSelectKeyboard({ panel, open, setOpen, close });
  useEscapeLayer(open, () => {
    close();
    return true;
  });
  // An outside interaction closes the list through setOpen, not close, so focus isn't pulled back
  // to the trigger.
  const inside = useOutside(open, [anchor, panel], () => setOpen(false));

  // The caller's aria attributes are spread first, so the computed role, expanded state and ids
  // below win over them.
  const button: ComponentProps<'button'> = {
    ...ariaAttributes(props),
    id: triggerId,
    role: multiple ? 'button' : 'combobox',
    disabled,
    tabIndex: disabled ? -1 : (props.tabIndex ?? 0),
    'aria-haspopup': 'listbox',
    'aria-expanded': open,
    'aria-controls': open ? listId : undefined,
    'aria-invalid': props.status === 'error' || props['aria-invalid'],
    onFocus: props.onFocus,
    onBlur: props.onBlur,
    onClick: (event) => {
      props.onClick?.(event);
      // A caller can keep the list from toggling by calling preventDefault in its own onClick.
      if (!event.defaultPrevented) setOpen(!open);
    },
    onKeyDown: (event) => {
      props.onKeyDown?.(event);
      // The keyboard handler runs second because it skips events whose default the caller has
      // already prevented.
      keyboard.onTriggerKey(event);
    },
  };

  // With a name, each value gets a hidden input, so a form receives one entry per value and none
  // for an empty selection. Values double as React keys here and must be distinct.
  return (
    <>
      {renderTrigger ? (
        renderTrigger({
          triggerRef: trigger,
          triggerProps: button,
          content: selectedContent({ ...props, selected, labels }),
          selected,
          open,
        })
      ) : (
        <SelectTrigger
          {...props}
          {...{ selected, multiple, open, labels }}
          frameRef={frame}
          button={{ ...button, ref: trigger }}
          onRemove={(value) => {
            state.remove(value);
            // Removing a tag doesn't move focus by itself, so it goes to the trigger instead of
            // being lost with the tag.
            trigger.current?.focus();
          }}
        />
      )}
      {props.name &&
        values.map((value) => (
          <input key={value} type="hidden" name={props.name} value={value} disabled={disabled} />
        ))}
      {open && (
        <PopoverSurface
          {...inside}
          anchor={anchor}
          placement={props.placement}
          alignment={props.alignment ?? 'start'}
          matchAnchorWidth={hasFrame}
          surfaceRef={panel}
          onReady={keyboard.onReady}
          className={classNames('kx-select__popover', props.popupClassName)}
          style={props.popupStyle}
        >
          <SelectContext value={{ values, choose }}>
            <SelectListbox {...props} {...{ triggerId, multiple, labels, keyboard }} id={listId} />
          </SelectContext>
        </PopoverSurface>
      )}
    </>
  );
}

const ariaAttributes = (props: SelectProps): AriaAttributes =>
  Object.fromEntries(Object.entries(props).filter(([name]) => name.startsWith('aria-')));
