/*
 * Builds the document that `parseAgentConnectCatalog` accepts, from the entry lists, the label and
 * description tables and the markdown files. Address marks are filled here, while the harness,
 * server and key placeholders stay for the instruction builder.
 */
import { type CatalogEntry, CUSTOM_ENTRIES, MAINSTREAM_ENTRIES } from './catalog-entries';
import { CATALOG_LABELS } from './catalog-labels';
import { fillAddresses, type GuideAddresses } from './guide-addresses';
import type { GuideLanguage } from './guide-language';
import { ITEM_DESCRIPTIONS } from './item-descriptions';

type ReadText = (path: string) => string;

/**
 * Assembles one language's catalog in its published form. `readFile` takes a path below this folder, so
 * that both the bundled page and the sample server can supply the markdown files.
 */
export function assembleCatalog(language: GuideLanguage, addresses: GuideAddresses, readFile: ReadText) {
  // `requests/personal` in English reads `en/requests/personal.md`. Trailing blank space is cut,
  // so text appended later starts at a known distance.
  const read: ReadText = (name) => fillAddresses(readFile(`${language}/${name}.md`), addresses).trimEnd();
  const labels = Object.entries(CATALOG_LABELS).map(([key, label]) => [key, label[language]]);
  // Words are separated by single spaces and placeholders stand alone, as the parser demands.
  const installerFlags = `--yes --lang ${language} --harness {{harness}},cli --url {{baseUrl}} --api-key {{apiKey}}`;
  return {
    version: 1,
    installerCommand: `curl -fsSL ${addresses.installScript} | bash -s -- ${installerFlags}`,
    labels: {
      ...Object.fromEntries(labels),
      installerInstructions: read('requests/personal'),
      enterpriseInstallerInstructions: read('requests/enterprise'),
    },
    mainstream: MAINSTREAM_ENTRIES.map((entry) => assembleItem(entry, language, read)),
    custom: CUSTOM_ENTRIES.map((entry) => assembleItem(entry, language, read)),
  };
}

function assembleItem(entry: CatalogEntry, language: GuideLanguage, read: ReadText) {
  const { id, name, harness } = entry;
  // Guide ids become part of file names: `mcp` of `marlbeck` reads `marlbeck-mcp.md`.
  const guides = Object.entries(entry.guides ?? {}).map(([guideId, label]) => ({
    id: guideId,
    label: label[language],
    markdown: read(`${id}-${guideId}`),
  }));
  // The first guide doubles as the item's own markdown, so `marlbeck` needs no `marlbeck.md`.
  // Without guides, an entry with a harness reads from `installers/`, any other the file named by
  // its id.
  return {
    id,
    name: typeof name === 'string' ? name : name[language],
    description: ITEM_DESCRIPTIONS[id][language],
    markdown: guides[0]?.markdown ?? read(harness ? `installers/${id}` : id),
    icon: { file: `${id}.svg`, monochrome: entry.monochrome },
    detailIcon: entry.hasDetailIcon && { file: `${id}-detail.svg` },
    installerHarness: harness,
    installerInstructions: entry.hasOwnRequests && {
      personal: read(`requests/${id}-personal`),
      enterprise: read(`requests/${id}-enterprise`),
    },
    tags: entry.tags ?? [],
    overseas: entry.overseas,
    guides,
  };
}
