import './message-parts.css';
import { classNames } from '@ui-base/text/class-names';
import { ResourceLink } from '@workspace-ui/components/resource-link/resource-link';
import { Fragment } from 'react';
import type { HalvetBotPart, TextPart } from '../model/bot-message';
import { ReasoningDisclosure, ToolDisclosure } from './activity-disclosures';
import { BotImage } from './bot-image';
import { formatToolPayload } from './format-tool-payload';
import { useMessageEnvironment } from './message-context';
import { ToolResultList } from './tool-result-list';

/** Renders one part other than text on its own. */
export function BotPart({ part }: { part: Exclude<HalvetBotPart, TextPart> }) {
  const { onOpenUri } = useMessageEnvironment();
  switch (part.type) {
    case 'reasoning':
      return <ReasoningDisclosure part={part} />;
    case 'tool':
      return <ToolDisclosure part={part} />;
    case 'iteration':
      return <div className="kx-halvet-bot__iteration">#{part.iteration}</div>;
    case 'context':
      return (
        <ResourceLink
          className="kx-halvet-bot__context"
          uri={part.uri}
          title={part.abstract}
          onOpenUri={onOpenUri}
        >
          {part.label || part.uri.split(/(?<=[/_-])/).map(withBreakOpportunity)}
        </ResourceLink>
      );
    case 'tool_result':
      if (part.results?.length) return <ToolResultList results={part.results} />;
      return (
        <pre
          className={classNames(
            'kx-halvet-bot__tool-output',
            part.isError && 'kx-halvet-bot__tool-output--error',
          )}
        >
          {formatToolPayload(part.output).code}
        </pre>
      );
    case 'image':
      return /^(data|blob):/i.test(part.src) ? (
        <img className="kx-halvet-bot__image" src={part.src} alt={part.alt ?? ''} />
      ) : (
        <BotImage src={part.src} imageOptions={{ alt: part.alt }} />
      );
    default:
      return (
        <ResourceLink className="kx-halvet-bot__attachment" uri={part.uri ?? ''} onOpenUri={onOpenUri}>
          {part.name}
        </ResourceLink>
      );
  }
}

function withBreakOpportunity(piece: string, position: number) {
  return (
    <Fragment key={position}>
      {position > 0 && <wbr />}
      {piece}
    </Fragment>
  );
}
