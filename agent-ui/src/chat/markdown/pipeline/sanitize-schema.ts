import { defaultSchema, type Schema } from 'hast-util-sanitize';
import { SLOT_TAG } from './inserted-elements';
import { resolveLinkProtocols } from './link-protocols';
import type { EnabledHtmlTags } from './plugin-types';

export interface HtmlPermissions {
  enabledHtmlTags: EnabledHtmlTags;
  enableDataSlot: boolean;
  allowedLinkProtocols?: readonly string[];
}

/** These run code or act on the page around them, so no caller can allow them. */
const ACTIVE_TAGS = ['script', 'style', 'link', 'meta', 'base', 'form', 'iframe', 'frame', 'object', 'embed'];

/** Returns the raw HTML tags that a text may use, beside those that markdown itself produces. */
export function extraHtmlTags({ enabledHtmlTags, enableDataSlot }: HtmlPermissions): string[] {
  const listed = typeof enabledHtmlTags === 'boolean' ? [] : enabledHtmlTags.map((tag) => tag.toLowerCase());
  return [
    ...['span', 'u', 'br', SLOT_TAG],
    ...listed.filter((tag) => !ACTIVE_TAGS.includes(tag)),
    ...(enableDataSlot ? ['data-inline', 'data-block'] : []),
  ];
}

export function buildSanitizeSchema(permissions: HtmlPermissions): Schema {
  const { attributes, protocols, tagNames } = defaultSchema;
  return {
    ...defaultSchema,
    tagNames: [...tagNames!, ...extraHtmlTags(permissions)],
    strip: ['script', 'style'],
    // The converter prefixes ids afterwards: the sanitiser would prefix those of footnotes a second time.
    clobber: [],
    protocols: {
      ...protocols,
      // The component that shows the document loads its resources, and decides which pictures are loaded at all.
      src: [...protocols!.src!, 'data', 'halvet'],
      href: [...protocols!.href!, ...resolveLinkProtocols(permissions.allowedLinkProtocols)],
    },
    attributes: {
      ...attributes,
      // An access key would take a keyboard shortcut away from the page around the document.
      '*': attributes!['*']!.filter((name) => name !== 'accessKey'),
      a: [...attributes!.a!, 'target', 'rel'],
      code: [['className', /^language-./, 'math-inline', 'math-display'], 'dataMeta', 'dataStreamStatus'],
      'data-inline': ['type', 'value', 'alt'],
      'data-block': ['type', 'value', 'alt'],
      [SLOT_TAG]: ['dataSlotIndex', 'dataSlotText'],
    },
  };
}
