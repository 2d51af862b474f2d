/** Joins class names, and leaves out the conditional ones that don't apply. */
export function classNames(...names: (string | false | null | undefined)[]): string {
  return names.filter(Boolean).join(' ');
}
