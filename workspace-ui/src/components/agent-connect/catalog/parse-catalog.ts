/*
 * Turns an untyped catalog document into a typed `AgentConnectCatalog`, or throws. The checks are
 * plain predicates joined with `&&`, and each type guard narrows a value that later checks then
 * read. The instruction builder relies on the result: it fills these templates without checking
 * placeholders again.
 */
import { isFilledText, isPlainObject, recordOrEmpty } from '@ui-base/records/plain-object';
import {
  type AgentConnectCatalog,
  type AgentConnectGuide,
  type AgentConnectIconAsset,
  type AgentConnectItem,
  DEFAULT_AGENT_CONNECT_ITEMS,
} from './agent-connect-catalog';

/**
 * Also matters to the shell: the installer request inserts the harness without quotes.
 */
const SLUG = /^[a-z0-9]+(?:-[a-z0-9]+)*$/;
const ICON_FILE = /^[a-z0-9-]+\.(?:svg|png|webp)$/;
/**
 * Leaves out quotes, `$`, `;`, `&`, braces, pipes and spaces.
 */
const SAFE_WORD = /^[a-zA-Z0-9_./:@%+=,-]+$/;
/**
 * A placeholder must be a whole word, since its value is inserted already quoted.
 * `{{harness}},cli` passes, `--url={{baseUrl}}` does not.
 */
const PLACEHOLDER_WORD = /^(?:\{\{harness\}\}(?:,[a-z0-9-]+)*|\{\{baseUrl\}\}|\{\{apiKey\}\})$/;
const COMMAND_PLACEHOLDERS = ['{{harness}}', '{{baseUrl}}', '{{apiKey}}'];

/** Validates a catalog document. Throws when it breaks any rule: nothing is skipped or repaired. */
export function parseAgentConnectCatalog(document: unknown): AgentConnectCatalog {
  const { version, installerCommand, labels, mainstream, custom } = recordOrEmpty(document);
  const { installerInstructions, enterpriseInstallerInstructions } = recordOrEmpty(labels);
  // The order matters: `some` and `hasUniqueIds` may read ids only after `isListOf` has accepted
  // both lists. Ids must be unique across the two lists together. Keep this an unannotated
  // `const`, because TypeScript narrows the fields through it for the return below.
  const isValid =
    version === 1 &&
    isValidInstallerCommand(installerCommand) &&
    isCommandTemplate(installerInstructions) &&
    isCommandTemplate(enterpriseInstallerInstructions) &&
    isListOf(mainstream, isValidAgentConnectItem) &&
    isListOf(custom, isValidAgentConnectItem) &&
    mainstream.some(({ id }) => id === DEFAULT_AGENT_CONNECT_ITEMS.mainstream) &&
    custom.some(({ id }) => id === DEFAULT_AGENT_CONNECT_ITEMS.custom) &&
    hasUniqueIds([...mainstream, ...custom]);
  if (!isValid) throw new Error('Invalid Agent Connect catalog');
  const installerTemplates = { installerInstructions, enterpriseInstallerInstructions };
  return { version, installerCommand, installerTemplates, mainstream, custom };
}

/** Accepts a pipeline of plain words, so that the command has no shell syntax beside its pipes. */
function isValidInstallerCommand(template: unknown): template is string {
  if (!isFilledText(template)) return false;
  if (!COMMAND_PLACEHOLDERS.every((placeholder) => occursOnce(template, placeholder))) return false;
  // A pipe without a space on both sides stays inside a word and fails there. A double space
  // yields an empty word, which fails too.
  return template.split(' | ').every((segment) => {
    const [program = '', ...words] = segment.split(' ');
    return (
      SAFE_WORD.test(program) && words.every((word) => SAFE_WORD.test(word) || PLACEHOLDER_WORD.test(word))
    );
  });
}

function isValidAgentConnectItem(item: unknown): item is AgentConnectItem {
  if (!isPlainObject(item)) return false;
  // Optional fields may be undefined but not null. An item with a harness must have an empty guide
  // list, because its instructions come from the installer request.
  const { detailIcon, installerHarness, installerInstructions, overseas, guides } = item;
  return (
    [item.id, item.name, item.description].every(isFilledText) &&
    typeof item.markdown === 'string' &&
    isValidIconAsset(item.icon) &&
    (detailIcon === undefined || isValidIconAsset(detailIcon)) &&
    (installerInstructions === undefined || hasBothTemplates(installerInstructions)) &&
    isListOf(item.tags, isFilledText) &&
    (overseas === undefined || overseas === 'default' || overseas === 'optional') &&
    isListOf(guides, isGuide) &&
    hasUniqueIds(guides) &&
    (installerHarness === undefined || (matches(installerHarness, SLUG) && guides.length === 0))
  );
}

function isValidIconAsset(asset: unknown): asset is AgentConnectIconAsset {
  const { file, monochrome } = recordOrEmpty(asset);
  return matches(file, ICON_FILE) && (monochrome === undefined || typeof monochrome === 'boolean');
}

function hasBothTemplates(templates: unknown): boolean {
  const { personal, enterprise } = recordOrEmpty(templates);
  return isCommandTemplate(personal) && isCommandTemplate(enterprise);
}

const isGuide = (guide: unknown): guide is AgentConnectGuide =>
  isPlainObject(guide) && [guide.id, guide.label, guide.markdown].every(isFilledText);

const isCommandTemplate = (value: unknown): value is string =>
  typeof value === 'string' && occursOnce(value, '{{command}}');

/**
 * An empty array passes.
 */
const isListOf = <T>(value: unknown, isElement: (element: unknown) => element is T): value is T[] =>
  Array.isArray(value) && value.every(isElement);

/**
 * The type check is needed: `test` would turn undefined into the text "undefined", which `SLUG`
 * matches.
 */
const matches = (value: unknown, pattern: RegExp) => typeof value === 'string' && pattern.test(value);

/**
 * One occurrence splits the text into two pieces; none gives one, two give three.
 */
const occursOnce = (text: string, part: string) => text.split(part).length === 2;

const hasUniqueIds = (list: { id: string }[]) => new Set(list.map(({ id }) => id)).size === list.length;
