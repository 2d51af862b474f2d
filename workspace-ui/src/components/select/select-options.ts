import { Children, cloneElement, isValidElement, type ReactElement, type ReactNode } from 'react';
import { SelectOption, type SelectOptionProps } from './select-option';

export interface SelectOptionRecord {
  value: string;
  label: ReactNode;
  disabled: boolean;
}

type AnyElement = ReactElement<{ children?: ReactNode }>;

const isOption = (element: AnyElement): element is ReactElement<SelectOptionProps> =>
  element.type === SelectOption;

/** The options among a select's children, at whatever depth they stand. */
export function collectSelectOptions(children: ReactNode): SelectOptionRecord[] {
  return Children.toArray(children).flatMap((child) => {
    if (!isValidElement(child)) return [];
    const element = child as AnyElement;
    if (!isOption(element)) return collectSelectOptions(element.props.children);
    const { value, label, disabled = false, children: content } = element.props;
    return { value, label: label ?? content, disabled };
  });
}

/** A label as plain text. */
export function optionLabelText(label: ReactNode): string {
  return Children.toArray(label)
    .map((part) => {
      if (isValidElement(part)) return optionLabelText((part as AnyElement).props.children);
      return typeof part === 'string' || typeof part === 'number' ? String(part) : '';
    })
    .join('');
}

/** What a search leaves of the children. A group goes with its last option, a heading stays. */
export function filterSelectOptions(children: ReactNode, search: string): ReactNode {
  const query = search.trim().toLowerCase();
  if (!query) return children;
  return Children.map(children, (child) => {
    const options = collectSelectOptions(child);
    if (!isValidElement(child) || !options.length) return child;
    const matching = options.filter(({ label }) => optionLabelText(label).toLowerCase().includes(query));
    if (!matching.length) return null;
    const element = child as AnyElement;
    return isOption(element)
      ? element
      : cloneElement(element, {}, filterSelectOptions(element.props.children, query));
  });
}
