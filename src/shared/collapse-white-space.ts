export const collapseWhiteSpace = (text: string): string => text.replace(/\s+/g, ' ').trim();
