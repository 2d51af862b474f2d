// Created once, since constructing a formatter costs more than formatting a whole turn.
const grouped = new Intl.NumberFormat();

/** Formats a number with the system's digit grouping. */
export const formatCount = (count: number): string => grouped.format(count);
