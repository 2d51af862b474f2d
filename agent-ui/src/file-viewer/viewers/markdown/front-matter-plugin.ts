import type { MarkdownSourcePlugin } from '@agent-ui/chat/markdown/pipeline/plugin-types';
import { frontMatterToFence } from '@ui-base/markdown/front-matter';

/** Shows a document's front matter as a block of YAML. */
export const frontMatterPlugin: MarkdownSourcePlugin = {
  name: 'kx-yaml-frontmatter',
  config: { priority: -1 },
  modifier: ({ source }) => frontMatterToFence(source),
};
