/*
 * Shows a scope panel's options as rows that can be chosen by mouse or keyboard. A loading, error
 * or empty state takes the list's place, checked in that order. The host can replace the error
 * state, the empty state and a row's content through slots. Selection, search text and states come
 * in as props, and a choice goes out through the select callback.
 */
import '@ui-base/controls/floating/choice.css';
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';
import { ErrorContent } from '@workspace-ui/components/error-content/error-content';
import { CheckGlyph } from '@workspace-ui/icons/interface-icons';
import type { KeyboardEvent, MouseEvent } from 'react';
import { KeywordHighlight } from './keyword-highlight';
import type { ScopeOption, ScopeSelectorProps } from './scope-option';
import type { ScopeSwitcherLabels } from './scope-switcher-labels';

/**
 * Required makes these four groups present, so the code below can read their members without
 * checking the group first.
 */
export interface ScopeOptionPanelProps
  extends Required<Pick<ScopeSelectorProps, 'data' | 'state' | 'slots' | 'actions'>> {
  label: string;
  onSelect(option: ScopeOption): void;
  labels: ScopeSwitcherLabels;
}

interface ScopeOptionListProps extends ScopeOptionPanelProps {
  options: readonly ScopeOption[];
  keyword: string;
}

/** Renders the options, or the loading, empty or error state. */
export function ScopeOptionList(props: ScopeOptionListProps) {
  const { label, options, keyword, data, state, slots, actions, labels } = props;
  if (state.loading) {
    return (
      <div role="status" className="kx-scope-switcher__state">
        <LoadingIcon />
        {labels.loading}
      </div>
    );
  }
  // Checked after loading, so an earlier error is hidden while the host loads again.
  if (state.error) {
    return slots.errorFallback ? (
      <div role="alert">{slots.errorFallback}</div>
    ) : (
      <ErrorContent size="compact" title={labels.error} />
    );
  }
  if (!options.length) {
    // Tells a search without matches from a scope without options. Spaces alone don't count as a
    // search.
    const isSearch = keyword.trim() !== '';
    return slots.emptyFallback ? (
      <div role="status">{slots.emptyFallback}</div>
    ) : (
      <EmptyState
        size="compact"
        illustration={isSearch ? 'search' : 'tray'}
        title={isSearch ? labels.noMatch : labels.empty}
      />
    );
  }
  // Unlike loading, a busy state keeps the options in view but disables each row. The scroll
  // position and sizes go to the host, which decides what to do near the end.
  return (
    <div
      // The key resets the scroll position for each search.
      key={keyword}
      role="listbox"
      aria-label={label}
      aria-busy={state.busy || undefined}
      className="kx-scope-switcher__list"
      onScroll={({ currentTarget: { scrollTop, scrollHeight, clientHeight } }) =>
        actions.onScroll?.({ scrollTop, scrollHeight, clientHeight })
      }
    >
      {options.map((option) => (
        <OptionRow key={option.id} {...props} option={option} isSelected={option.id === data.selectedId} />
      ))}
    </div>
  );
}

interface OptionRowProps extends ScopeOptionListProps {
  option: ScopeOption;
  isSelected: boolean;
}

/**
 * Elements that handle their own clicks inside a row.
 */
const CONTROLS = 'button, a, input, select, textarea, [role="button"]';

function OptionRow({ option, isSelected, keyword, state, slots, onSelect }: OptionRowProps) {
  const isDisabled = Boolean(option.disabled || state.busy);
  // The search goes upwards from the clicked element, so a click on an icon inside a nested button
  // counts as a click on that button. The row is a div with the option role and doesn't match the
  // selector itself.
  const chooseByClick = ({ target }: MouseEvent) => {
    // A host may put controls of its own into an option.
    if (!(target as Element).closest(CONTROLS)) onSelect(option);
  };
  const chooseByKey = (event: KeyboardEvent) => {
    // Keys pressed in a nested control bubble up to the row. The target check leaves them to that
    // control.
    if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return;
    // Space would otherwise scroll the list.
    event.preventDefault();
    onSelect(option);
  };
  // Handed to the host's row renderer, which can wrap it. It is drawn as it is when there is no
  // renderer or the renderer returns null or undefined.
  const content = (
    <>
      {option.icon && <span className="kx-scope-switcher__icon">{option.icon}</span>}
      <span className="kx-scope-switcher__option-text">
        <span>
          <KeywordHighlight keyword={keyword} text={option.label} />
        </span>
        {option.description && <small>{option.description}</small>}
      </span>
      {isSelected && <CheckGlyph width={14} height={14} className="kx-scope-switcher__check" />}
    </>
  );
  // A disabled row has no tab stop and no handlers, and aria-disabled makes the arrow keys skip
  // it.
  return (
    <div
      role="option"
      aria-selected={isSelected}
      aria-disabled={isDisabled || undefined}
      tabIndex={isDisabled ? undefined : 0}
      title={option.label}
      className="kx-choice kx-scope-switcher__option"
      onClick={isDisabled ? undefined : chooseByClick}
      onKeyDown={isDisabled ? undefined : chooseByKey}
    >
      {slots.renderOption?.(content, option) ?? content}
    </div>
  );
}
