/*
 * Renders one level as a button that shows the current selection and opens a dialog of options, or
 * as a plain labelled group if its kind is not "selectable". Options, selection and search state
 * come from the props and go on to `ScopeOptionPanel`; a choice comes back through `choose`, which
 * closes the panel and tells the host. Opening and closing go through `setVisible`, so the host
 * hears of them whichever way they happen: click, arrow key, Escape, a click outside or a choice.
 */
import './scope-switcher.css';
import { useEscapeLayer } from '@ui-base/controls/floating/escape-layers';
import { useOutside } from '@ui-base/controls/floating/use-outside';
import { useTranslationRevision } from '@ui-base/language/locale-context';
import { classNames } from '@ui-base/text/class-names';
import { useEmitEvent } from '@workspace-ui/analytics/analytics-context';
import { translate } from '@workspace-ui/i18n/translate';
import { ChevronDownIcon } from '@workspace-ui/icons/interface-icons';
import { withMonitoring } from '@workspace-ui/monitoring/with-monitoring';
import { type KeyboardEvent, useId, useRef, useState } from 'react';
import type { ScopeOption, ScopeSelectorProps } from './scope-option';
import { enabledOptions } from './scope-option-keys';
import { ScopeOptionPanel } from './scope-option-panel';
import { mergeScopeSwitcherLabels } from './scope-switcher-labels';
import { useScopePanelShift } from './use-scope-panel-shift';

/** Shows one level's current selection, with a panel to change it. */
export const ScopeSelector = withMonitoring(function ScopeLevel(props: ScopeSelectorProps) {
  const { identity, kind, data, state = {}, actions = {}, slots = {} } = props;
  const panelId = useId();
  const level = useRef<HTMLDivElement>(null);
  const trigger = useRef<HTMLButtonElement>(null);
  // Held in state rather than a ref so that mounting the panel causes a render, and
  // `useScopePanelShift` then gets the element.
  const [panel, setPanel] = useState<HTMLElement | null>(null);
  const [isOwnVisible, setOwnVisible] = useState(false);
  const emit = useEmitEvent();
  useTranslationRevision();
  useScopePanelShift(panel);

  // A `visible` from the host wins over the own flag. With `visible: false`, a click reports
  // `onVisibleChange(true)` but the panel stays shut until the host changes the prop. A disabled
  // or non-selectable level stays shut even with `visible: true`.
  const isVisible = kind === 'selectable' && !state.disabled && (state.visible ?? isOwnVisible);
  const setVisible = (visible: boolean) => {
    setOwnVisible(visible);
    actions.onVisibleChange?.(visible);
  };

  const inside = useOutside(isVisible, [level], () => setVisible(false));
  useEscapeLayer(isVisible, () => {
    // The focus moves before the panel goes, since removing a focused option would drop the focus
    // to the page body.
    trigger.current?.focus();
    setVisible(false);
    return true;
  });

  // The host gets `onVisibleChange(false)` before `onSelect`. The new selection is not stored
  // here: the trigger shows it once the host passes another `selectedId`.
  const choose = (option: ScopeOption) => {
    emit('scope_switcher_option_select');
    trigger.current?.focus();
    setVisible(false);
    actions.onSelect?.(option);
  };
  const openByArrow = (event: KeyboardEvent) => {
    if (event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return;
    // Stops the page from scrolling with the arrow key.
    event.preventDefault();
    // With the panel open, both arrows go from the trigger to the first enabled option; if there
    // is none, the focus stays.
    if (isVisible && panel) enabledOptions(panel)[0]?.focus();
    else setVisible(true);
  };

  // An id that matches no option leaves the label empty unless the host supplies one in `trigger`.
  const selected = data.options.find(({ id }) => id === data.selectedId);
  const label = props.trigger?.label ?? selected?.label ?? '';
  const name = identity.ariaLabel;
  // An `aria-label` hides the button's text from screen readers, so the value is joined to the
  // name, as in "Switch account：Account 2". Without a name this is undefined, and the button's
  // content names it.
  const nameWithValue =
    name && label ? translate('scope_switcher_current', '{name}：{value}', { name, value: label }) : name;
  const icon = props.trigger?.icon ?? selected?.icon;
  const content = (
    <>
      {icon && <span className="kx-scope-switcher__icon">{icon}</span>}
      <span className="kx-scope-switcher__label">{label}</span>
      {identity.tag && <span className="kx-scope-switcher__tag">{identity.tag}</span>}
    </>
  );

  // This return must stay below the hooks, so that their order is the same when `kind` changes
  // between renders.
  if (kind !== 'selectable') {
    return (
      <div className="kx-scope-switcher__level">
        {/* biome-ignore lint/a11y/useSemanticElements: a fieldset is for forms */}
        <span
          role="group"
          aria-label={identity.ariaLabel}
          title={label}
          className="kx-scope-switcher__trigger"
        >
          {content}
        </span>
      </div>
    );
  }
  return (
    <div ref={level} className="kx-scope-switcher__level" {...inside}>
      <button
        ref={trigger}
        type="button"
        aria-label={nameWithValue}
        aria-haspopup="dialog"
        aria-expanded={isVisible}
        aria-controls={isVisible ? panelId : undefined}
        title={label}
        disabled={state.disabled}
        className="kx-scope-switcher__trigger"
        onClick={() => setVisible(!isVisible)}
        onKeyDown={openByArrow}
      >
        {content}
        <ChevronDownIcon className="kx-scope-switcher__arrow" width={12} height={12} />
      </button>
      {isVisible && (
        <div
          ref={setPanel}
          id={panelId}
          role="dialog"
          aria-label={identity.ariaLabel ?? label}
          className={classNames(
            'kx-scope-switcher__panel',
            slots.renderPanel && 'kx-scope-switcher__panel--custom',
          )}
        >
          <ScopeOptionPanel
            label={identity.ariaLabel ?? label}
            data={data}
            state={state}
            slots={slots}
            actions={actions}
            onSelect={choose}
            labels={mergeScopeSwitcherLabels(props.labels)}
          />
        </div>
      )}
    </div>
  );
}, 'ScopeSelector');
