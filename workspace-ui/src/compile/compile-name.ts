const LETTER = '\\w〇\\p{Unified_Ideograph}';
const SHAPES = [
  /^\w(?:[\w -]{0,62}[\w-])?$/,
  new RegExp(`^[${LETTER}](?:[${LETTER} -]{0,30}[${LETTER}-])?$`, 'u'),
];

/** The server accepts compile task names of up to 64 characters, or 32 if they include Chinese ones. */
export const isValidName = (value: unknown): boolean =>
  typeof value === 'string' && SHAPES.some((shape) => shape.test(value));

/** Output names can't contain spaces. */
export const spacesToUnderscores = (text: string): string => text.replaceAll(' ', '_');
