import { AgenticMarkdown } from '@agent-ui/chat/markdown/agentic-markdown';
import { Link } from '@agent-ui/chat/markdown/elements/link';
import { defaultMarkdownCopy } from '@agent-ui/chat/markdown/markdown-copy';
import type { MarkdownParsing } from '@agent-ui/chat/markdown/markdown-props';
import type { MarkdownTreePlugin } from '@agent-ui/chat/markdown/pipeline/plugin-types';
import type { LinkProps, MarkdownSlots, MermaidOptions } from '@agent-ui/chat/markdown/slot-types';
import { ResourceLink } from '@workspace-ui/components/resource-link/resource-link';
import { memo } from 'react';
import { BotCodeBlock } from './bot-code-block';
import { BotImage } from './bot-image';
import { halvetUriLinkifyPlugin, isFragmentLink, parseHalvetLink, safeExternalHref } from './halvet-links';
import { useMessageEnvironment } from './message-context';

interface BotMarkdownTextProps {
  text: string;
  streaming: boolean;
  isUser: boolean;
}

const SLOTS: MarkdownSlots = { CodeBlock: BotCodeBlock, Link: BotLink, Image: BotImage };
/** Like the pictures in the text, those in a diagram would tell another server what its author wants. */
const DIAGRAMS: MermaidOptions = { remoteImages: false };
const USER_PARSING: MarkdownParsing = { breaks: true, enabledHtmlTags: false };

const priorityOf = (plugin: MarkdownTreePlugin) => plugin.config?.priority ?? 0;
const withResourceLinks = (defaults: MarkdownTreePlugin[]) =>
  [...defaults, halvetUriLinkifyPlugin].sort((a, b) => priorityOf(a) - priorityOf(b));

export const BotMarkdownText = memo(function BotMarkdownText({
  text,
  streaming,
  isUser,
}: BotMarkdownTextProps) {
  const { locale } = useMessageEnvironment();
  return (
    <AgenticMarkdown
      className="kx-halvet-bot__text kx-halvet-bot__text--markdown"
      markdown={text}
      astPlugins={withResourceLinks}
      mermaidOptions={DIAGRAMS}
      parsing={isUser ? USER_PARSING : undefined}
      showIndicator={streaming}
      slots={SLOTS}
      translate={locale === 'en-US' ? defaultMarkdownCopy : undefined}
    />
  );
});

function BotLink(link: LinkProps) {
  const { href = '', children } = link;
  const { onOpenUri } = useMessageEnvironment();
  const uri = parseHalvetLink(href);
  // The text may read like another address than the one that opens.
  const title = link.title || uri || href;
  if (uri) {
    return (
      <ResourceLink uri={uri} title={title} onOpenUri={onOpenUri}>
        {children}
      </ResourceLink>
    );
  }
  if (isFragmentLink(href)) return <Link {...link} />;
  if (!safeExternalHref(href)) return children;
  return (
    <a
      className="kx-halvet-bot__link"
      href={href}
      title={title}
      target={/^https?:/i.test(href) ? '_blank' : undefined}
      rel="noopener noreferrer"
    >
      {children}
    </a>
  );
}
