import { Fragment, isValidElement, type ReactNode } from 'react';
import type { HeaderActions as ActionChoice } from '../slot-types';

interface HeaderActionsProps {
  /** The keys of the actions that are shown by default. */
  keys: readonly string[];
  buttons: Readonly<Record<string, ReactNode>>;
  actions: ActionChoice | undefined;
}

/** Renders a header's built-in buttons together with the caller's own. */
export function HeaderActions({ keys, buttons, actions = [] }: HeaderActionsProps) {
  const builtIn = keys.map((key) => ({ key, target: null }));
  const shown = typeof actions === 'function' ? actions(builtIn) : [...builtIn, ...actions];
  return shown.map(({ key, target: Target }) => {
    if (!Target) return <Fragment key={key}>{buttons[key]}</Fragment>;
    return isValidElement(Target) ? <Fragment key={key}>{Target}</Fragment> : <Target key={key} />;
  });
}
