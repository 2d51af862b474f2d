/*
 * Reads a select's options from its React children, before anything is rendered, and filters those
 * children by a search. `collectSelectOptions` is the base: the filter uses it to decide whether a
 * child holds matches, and `optionLabelText` turns labels into text to compare. The children keep
 * their grouping, so the filtered result can be rendered in place of the originals.
 */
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

/** Collects the options among a select's children, at any depth. */
export function collectSelectOptions(children: ReactNode): SelectOptionRecord[] {
  // `toArray` flattens nested arrays and drops null and booleans, so conditional children need no
  // special care.
  return Children.toArray(children).flatMap((child) => {
    if (!isValidElement(child)) return [];
    const element = child as AnyElement;
    // Looks into the children given to an element, not into what a component renders. An option
    // that a custom component creates inside itself is not found, while fragments and wrappers
    // around options work.
    if (!isOption(element)) return collectSelectOptions(element.props.children);
    const { value, label, disabled = false, children: content } = element.props;
    return { value, label: label ?? content, disabled };
  });
}

/** Converts a label to plain text. */
export function optionLabelText(label: ReactNode): string {
  return Children.toArray(label)
    .map((part) => {
      // Joins nested text without separators: `<i>Cab</i>in` becomes "Cabin". An icon without text
      // children adds nothing.
      if (isValidElement(part)) return optionLabelText((part as AnyElement).props.children);
      return typeof part === 'string' || typeof part === 'number' ? String(part) : '';
    })
    .join('');
}

/** Filters the children by a search. A group without matches is removed, but headings stay. */
export function filterSelectOptions(children: ReactNode, search: string): ReactNode {
  const query = search.trim().toLowerCase();
  // A blank search returns the very same children, without cloning.
  if (!query) return children;
  return Children.map(children, (child) => {
    const options = collectSelectOptions(child);
    // A child without options, such as a heading or plain text, is kept whether it matches or not.
    if (!isValidElement(child) || !options.length) return child;
    const matching = options.filter(({ label }) => optionLabelText(label).toLowerCase().includes(query));
    if (!matching.length) return null;
    const element = child as AnyElement;
    // A group is cloned with its own children filtered, which keeps its key and other props.
    // Searching "noe" among the groups Places and Boats drops Places and leaves Boats with its
    // heading and Canoe.
    return isOption(element)
      ? element
      : cloneElement(element, {}, filterSelectOptions(element.props.children, query));
  });
}
