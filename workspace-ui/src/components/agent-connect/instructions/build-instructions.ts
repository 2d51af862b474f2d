/*
 * Produces the setup text for one catalog item, with the key masked for display and whole for
 * copying. An item with a harness gets a short request wrapped around the installer command; any
 * other gets its markdown guide with address and key filled in. Both ways fill placeholders in a
 * single pass through a callback, so neither a `$&` nor a placeholder inside a key is expanded.
 */
import { shellQuote } from '@shared/shell-quote';
import { trimTrailingSlashes } from '@shared/slash-paths';
import { escapePattern } from '@ui-base/text/escape-pattern';
import type { AgentConnectItem, InstallerTemplates } from '../catalog/agent-connect-catalog';
import { forCustomHermesServer } from './hermes-custom-server';
import { maskApiKey } from './mask-api-key';

export interface InstructionOptions {
  installerTemplates: InstallerTemplates;
  installerCommand: string;
  apiKey: string;
  baseUrl: string;
  /** The hosted service's address. Where a guide spells it out, `baseUrl` replaces it. */
  hostedBaseUrl: string;
  /**
   * Without a match the item's own markdown is used. Installer requests ignore it.
   */
  guideId?: string;
  isEnterprise: boolean;
}

/** One text in two forms: `display` has the masked key, `copy` the whole key. */
interface KeyedText {
  display: string;
  copy: string;
}

/**
 * `fixed` tells the two forms apart: an installer request with its command, or a guide to render
 * as markdown.
 */
export type SetupInstructions =
  | (KeyedText & { fixed: true; command: KeyedText })
  /** `markdown` has `keyToken` in place of the key. */
  | (KeyedText & { fixed: false; markdown: string; keyToken: string });

const BASE_URL = '{{QUORINDALE_BASE_URL}}';
const KEY_BLOCK = '{{QUORINDALE_API_KEY_BLOCK}}';
/**
 * The closing braces keep the key and key block marks distinct, so their order does not matter.
 */
const PLACEHOLDERS = [BASE_URL, KEY_BLOCK, '{{QUORINDALE_API_KEY}}', '<API_KEY>'];
const CONNECTION_APPENDIX = `\n\nBase URL: ${BASE_URL}\n\nAPI Key:\n\n${KEY_BLOCK}`;

/** Fills an item's installer request or guide with the server's address and the API key. */
export function buildAgentConnectInstructions(
  item: AgentConnectItem,
  options: InstructionOptions,
): SetupInstructions {
  return item.installerHarness
    ? installerRequest(item, item.installerHarness, options)
    : guide(item, options);
}

function installerRequest(
  item: AgentConnectItem,
  harness: string,
  options: InstructionOptions,
): SetupInstructions {
  const { installerTemplates, installerCommand, apiKey, baseUrl } = options;
  // An item's own request takes precedence over the catalog's common one.
  const template = options.isEnterprise
    ? (item.installerInstructions?.enterprise ?? installerTemplates.enterpriseInstallerInstructions)
    : (item.installerInstructions?.personal ?? installerTemplates.installerInstructions);
  // Address and key are shell-quoted because they come from outside the catalog. The harness is
  // not, as the parser limits it to a slug.
  const commandWith = (key: string) =>
    fillTemplate(installerCommand, { harness, baseUrl: shellQuote(baseUrl), apiKey: shellQuote(key) });
  const command = { display: commandWith(maskApiKey(apiKey)), copy: commandWith(apiKey) };
  return {
    fixed: true,
    command,
    display: fillTemplate(template, { name: item.name, command: command.display }),
    copy: fillTemplate(template, { name: item.name, command: command.copy }),
  };
}

/** Fills in one pass, so a placeholder inside an inserted value is not expanded. */
function fillTemplate(template: string, values: Record<string, string>): string {
  // `hasOwn` leaves a mark such as `{{constructor}}` as written instead of finding an inherited
  // property.
  return template.replace(/\{\{(\w+)\}\}/g, (placeholder, name: string) =>
    Object.hasOwn(values, name) ? values[name]! : placeholder,
  );
}

function guide(item: AgentConnectItem, options: InstructionOptions): SetupInstructions {
  const { apiKey, baseUrl, hostedBaseUrl, guideId } = options;
  let text = item.guides.find(({ id }) => id === guideId)?.markdown ?? item.markdown;
  // Only `baseUrl` is trimmed, so `hostedBaseUrl` must come without a trailing slash. The rewrite
  // has to precede the next check, because it brings a key block of its own.
  if (item.id === 'hermes' && trimTrailingSlashes(baseUrl) !== hostedBaseUrl)
    text = forCustomHermesServer(text);
  // The open-ended prefix matches both the key and the key block mark. `<API_KEY>` does not count,
  // so a guide with that alone still gets the appendix.
  if (!text.includes('{{QUORINDALE_API_KEY')) text += CONNECTION_APPENDIX;
  // The token is later swapped for the key, so it must not occur in anything else that ends up in
  // the markdown.
  const keyToken = unusedKeyToken([text, baseUrl, apiKey]);
  return {
    fixed: false,
    display: fillGuide(text, item.id, maskApiKey(apiKey), options),
    copy: fillGuide(text, item.id, apiKey, options),
    markdown: fillGuide(text, item.id, keyToken, options),
    keyToken,
  };
}

function unusedKeyToken(texts: string[]): string {
  let token = 'KX_API_KEY_TOKEN';
  while (texts.some((text) => text.includes(token))) token += '_';
  return token;
}

function fillGuide(
  text: string,
  itemId: string,
  key: string,
  { baseUrl, hostedBaseUrl }: InstructionOptions,
): string {
  // The hosted address is escaped, or its dots would match any character.
  const pattern = new RegExp([...PLACEHOLDERS, hostedBaseUrl].map(escapePattern).join('|'), 'g');
  return text.replace(pattern, (found, offset: number) => {
    if (found === BASE_URL || found === hostedBaseUrl) {
      // The API guide's code appends paths to the address at run time.
      const isPathAppended = itemId === 'api' || text[offset + found.length] === '/';
      return isPathAppended ? trimTrailingSlashes(baseUrl) : baseUrl;
    }
    if (found !== KEY_BLOCK) return key;
    // For `marlbeck` the block holds an environment line rather than the bare key.
    return ['```text', itemId === 'marlbeck' ? `QUORINDALE_API_KEY=${key}` : key, '```'].join('\n');
  });
}
