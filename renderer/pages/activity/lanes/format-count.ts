// Made once: it costs more than all the numbers of a turn.
const grouped = new Intl.NumberFormat();

/** With the digits grouped as the system does it. */
export const formatCount = (count: number): string => grouped.format(count);
