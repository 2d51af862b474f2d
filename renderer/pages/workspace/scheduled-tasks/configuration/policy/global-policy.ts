import { isPlainObject, type PlainObject } from '@ui-base/records/plain-object';

type YamlReader = Pick<typeof import('yaml'), 'parseDocument' | 'visit' | 'isAlias'>;
type Effect = 'allow' | 'deny';

export interface PolicyRule {
  effect: Effect;
  /** Relative to the user's root. */
  path: string;
  recursive: boolean;
}

/** Says which of a member's directories a team task may compile. */
export interface GlobalPolicy {
  default: Effect;
  rules: PolicyRule[];
}

const DELIMITER = '---';
const FORBIDDEN_CHARACTER = /[\\:%?#*[\]{}\p{Cc}]/u;
const PRIVATE_AREAS = ['privacy', 'sessions'];

/** Reads the front matter of `GLOBAL_POLICY.md`. It guards private data, so anything unexpected throws. */
export function parseGlobalPolicy(text: string, yaml: YamlReader): GlobalPolicy {
  const value = readFrontMatter(text, yaml);
  const isValid =
    hasExactly(value, ['type', 'schema_version', 'default', 'rules']) &&
    value.type === 'global-access-policy' &&
    value.schema_version === 1n;
  if (isValid && isEffect(value.default) && Array.isArray(value.rules) && value.rules.every(isRule)) {
    return { default: value.default, rules: value.rules };
  }
  throw new Error('Invalid GLOBAL_POLICY.md frontmatter');
}

export function isValidPolicyPath(path: string): boolean {
  const segments = path.split('/');
  const isPlain = (segment: string) => !['', '.', '..'].includes(segment) && segment === segment.trim();
  return !FORBIDDEN_CHARACTER.test(path) && segments[0] !== '~' && segments.every(isPlain);
}

/** No policy can open these directories. */
export const isPrivatePath = (path: string): boolean => PRIVATE_AREAS.includes(path.split('/')[0] ?? '');

function readFrontMatter(text: string, yaml: YamlReader): unknown {
  const lines = text.split(/\r?\n/);
  const end = lines.indexOf(DELIMITER, 1);
  if (lines[0] !== DELIMITER || end < 0) return undefined;
  // Integers are read as `bigint`, which tells 1 from 1.0.
  const document = yaml.parseDocument(lines.slice(1, end).join('\n'), { schema: 'core', intAsBigInt: true });
  let isPlain = document.errors.length === 0;
  yaml.visit(document, {
    Node(_, node) {
      if (yaml.isAlias(node) || node.anchor || node.tag) isPlain = false;
    },
  });
  return isPlain ? document.toJS() : undefined;
}

function hasExactly(value: unknown, keys: string[]): value is PlainObject {
  return (
    isPlainObject(value) && Object.keys(value).length === keys.length && keys.every((key) => key in value)
  );
}

const isEffect = (value: unknown): value is Effect => value === 'allow' || value === 'deny';

function isRule(value: unknown): value is PolicyRule {
  if (!hasExactly(value, ['effect', 'path', 'recursive'])) return false;
  const { effect, path, recursive } = value;
  if (!isEffect(effect) || typeof path !== 'string' || typeof recursive !== 'boolean') return false;
  return isValidPolicyPath(path) && !(effect === 'allow' && isPrivatePath(path));
}
