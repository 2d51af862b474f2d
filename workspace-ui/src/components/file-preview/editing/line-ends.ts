/** The editor holds every line end as a line feed. */
export const normalizeLineEnds = (text: string): string => text.replace(/\r\n?/g, '\n');
