type ArgumentKind =
  | 'uri'
  | 'uri-list'
  | 'uri-or-list'
  | 'integer'
  | 'number'
  | 'integer-list'
  | 'boolean'
  | 'boolean-or-json'
  | 'json-object'
  | 'json-array';

/** One positional argument or flag of a command. */
export interface ArgumentSpec {
  /** A flag is written `--name`. */
  name: string;
  /** Plain text when absent. */
  kind?: ArgumentKind;
  /** The key in the parsed arguments, if not `name`. */
  valueKey?: string;
  /** The short form, such as `-r`. */
  alias?: string;
  /** Further accepted forms, which help doesn't show. */
  aliases?: readonly string[];
  choices?: readonly string[];
  pattern?: Pick<RegExp, 'test'>;
  min?: number;
  max?: number;
  defaultValue?: string | number | boolean;
  /** The server's default: shown by help, but not sent. */
  helpDefault?: string | number;
  /** For flags, which are optional by default. */
  required?: boolean;
  /** For positionals, which are required by default. */
  optional?: boolean;
  /** Takes all remaining positional words, joined by spaces. */
  rest?: boolean;
  /** Accepted, but not listed by help. */
  hidden?: boolean;
  placeholder?: string;
  /** The key of the help text, if not `name`. */
  descriptionKey?: string;
}

export type ParsedArguments = Record<string, unknown>;
