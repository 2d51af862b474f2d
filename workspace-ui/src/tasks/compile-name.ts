const LETTER = '\\w〇\\p{Unified_Ideograph}';
const SHAPES = [
  /^\w(?:[\w -]{0,62}[\w-])?$/,
  new RegExp(`^[${LETTER}](?:[${LETTER} -]{0,30}[${LETTER}-])?$`, 'u'),
];

/** What the server takes as the name of a compile task: up to 64 characters, with Chinese ones up to 32. */
export const isValidName = (value: unknown): boolean =>
  typeof value === 'string' && SHAPES.some((shape) => shape.test(value));

/** Names of outputs have no spaces. */
export const spacesToUnderscores = (text: string): string => text.replaceAll(' ', '_');
