/*
 * Runs the instruction builder on parsed catalogs, so the tests cover the guide texts as well as
 * the code. They check that the copied text holds the exact key, that the shown text holds only
 * its mask, and that the server address takes the form each guide needs.
 */
import { initUiI18n } from '@workspace-ui/i18n/translate';
import { afterEach, expect, test } from 'vitest';
import type { GuideLanguage } from '../guides/guide-language';
import { parsedCatalog } from '../testing/guide-fixtures';
import { buildAgentConnectInstructions, type InstructionOptions } from './build-instructions';
import { maskApiKey } from './mask-api-key';

const HOSTED = 'https://hosted.test/quorindale';
/**
 * Holds a `$&` and a placeholder, so filling by plain string replacement or in a second pass would
 * alter it.
 */
const KEY = 'key-$&-{{QUORINDALE_BASE_URL}}-end';

function build(id: string, options: Partial<InstructionOptions> = {}, language: GuideLanguage = 'en') {
  // The Hermes rewrite takes its texts from `translate`, so the interface language must match the
  // catalog's.
  initUiI18n(language);
  const { mainstream, custom, installerCommand, installerTemplates } = parsedCatalog(language);
  const item = [...mainstream, ...custom].find((each) => each.id === id)!;
  const connection = {
    apiKey: KEY,
    baseUrl: 'https://own.test/',
    hostedBaseUrl: HOSTED,
    isEnterprise: false,
  };
  return buildAgentConnectInstructions(item, {
    installerCommand,
    installerTemplates,
    ...connection,
    ...options,
  });
}

afterEach(() => initUiI18n());

// The cases are a blank key, one of exactly six characters, a seven-character key after trimming,
// and a key of nine stars, which is long enough to show its ends but is already a mask.
test.each([
  [' ', ''],
  ['sixsix', '******'],
  [' 1234567 ', '123******567'],
  ['*********', '******'],
])('masks "%s" as "%s"', (key, masked) => expect(maskApiKey(key)).toBe(masked));

test.each(['en', 'zh'] as const)(
  'every %s item copies the key unchanged and shows none of it',
  (language) => {
    const { mainstream, custom } = parsedCatalog(language);
    for (const { id, guides } of [...mainstream, ...custom]) {
      // `undefined` covers the item's own markdown, the other values each of its guides.
      for (const guideId of [undefined, ...guides.map((guide) => guide.id)]) {
        const instructions = build(id, { guideId }, language);
        expect(instructions.copy, id).toContain(KEY);
        // A fixed request has no `markdown`. That form carries the token rather than the key.
        const shown = instructions.fixed
          ? instructions.display
          : instructions.display + instructions.markdown;
        expect(shown, id).not.toMatch(/\$&|\{\{|QUORINDALE_BASE_URL/);
      }
    }
  },
);

// With a base address ending in a slash, `mcp` must not get a double slash, `sdk` keeps the slash
// and `api` loses it. The `claude-code` row checks that a quote inside the key survives shell
// quoting.
test.each<[string, string, Partial<InstructionOptions>]>([
  ['mcp', '"url": "https://own.test/mcp"', {}],
  ['sdk', 'url = "https://own.test/"', {}],
  ['api', 'url = "https://own.test"', {}],
  ['openclaw', 'baseUrl: `https://own.test/`', {}],
  ['marlbeck', `\nQUORINDALE_API_KEY=${KEY}\n`, { guideId: 'mcp' }],
  ['cli', '\n\nBase URL: https://own.test/\n\nAPI Key:\n\n```text\n', { guideId: 'agent' }],
  ['claude-code', `--harness claude,cli --url 'https://own.test/' --api-key 'a'\\''b'`, { apiKey: "a'b" }],
  ['codex', 'plugin for Codex', {}],
  ['codex', 'onboarding-team.md', { isEnterprise: true }],
  ['qoder', 'contributing material to the team', { isEnterprise: true }],
])('the copy of %s contains %j', (id, expected, options) =>
  expect(build(id, options).copy).toContain(expected),
);

// The address already contains the default token, so one underscore is added.
test('the key token differs from anything in the address', () => {
  expect(build('mcp', { baseUrl: 'https://KX_API_KEY_TOKEN.test' })).toMatchObject({
    keyToken: 'KX_API_KEY_TOKEN_',
  });
});

test.each(['en', 'zh'] as const)(
  "the %s Hermes guide is rewritten only for the user's own server",
  (language) => {
    const own = build('hermes', {}, language).copy;
    expect(own).toMatch(/^3\. .*Custom.*own\.test.*\n4\. API Key:\n\n```text\n.*\n```\n\n5\. /m);
    expect(own).not.toMatch(/Managed Service|Base URL:/);
    // The hosted address with a trailing slash still counts as hosted.
    expect(build('hermes', { baseUrl: `${HOSTED}/` }, language).copy).toMatch(
      /Managed Service[\s\S]*Base URL:/,
    );
  },
);
