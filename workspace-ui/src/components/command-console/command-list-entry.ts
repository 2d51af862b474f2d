export type SkeletonKind = 'search' | 'tree' | 'status' | 'resource' | 'write' | 'generic';

export interface CommandParameter {
  label: string;
  description: string;
  required?: boolean;
  defaultValue?: string;
}

export interface CommandOption {
  /** The flag as help shows it, such as `-n, --node-limit <n>`. */
  token: string;
  description: string;
  required?: boolean;
  defaultValue?: string;
}

export interface QuickStart {
  documentation?: { label: string; href: string };
  steps: readonly { description: string; command?: string }[];
}

/** The characters of an argument text that spell a URI. `end` is exclusive. */
export interface UriRange {
  start: number;
  end: number;
  uri: string;
}

/** Everything the view needs to suggest, complete and explain one command. */
export interface CommandListEntry {
  name: string;
  aliases?: readonly string[];
  /** The text that starts the command in the input, such as `kx session new`. */
  inputText?: string;
  inputAliases?: readonly string[];
  /** Whether these typed words begin a longer command, so that completion must leave them alone. */
  preserveInputPrefix?(text: string): boolean;
  description?: string;
  summary?: string;
  group?: string;
  hiddenFromSuggestions?: boolean;
  examples?: readonly (string | { value: string; label?: string })[];
  quickStart?: QuickStart;
  usage?: string;
  params?: readonly CommandParameter[];
  options?: readonly CommandOption[];
  /** Overrides for the hint, and a second table below the first. */
  parameterDetails?: {
    usage?: string;
    options?: readonly CommandOption[];
    extra?: { description: string; options: readonly CommandOption[] };
  };
  skeleton?: SkeletonKind;
  resolveUriArguments?(argumentText: string): readonly UriRange[];
}

export interface CommandGroup {
  key: string;
  label: string;
}

/** A preset line for the catalogue entry of this name. */
export interface QuickCommand {
  name: string;
  value: string;
  compactLabel?: string;
}
