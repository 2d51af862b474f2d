import '@agent-ui/syntax/token-colors.css';
import type { TokenSegment } from '@agent-ui/syntax/tokenize-to-lines';
import { classNames } from '@ui-base/text/class-names';
import { ResourceLink } from '@workspace-ui/components/resource-link/resource-link';
import { CopyButton } from '../copying/copy-button';
import { splitAtHalvetUris } from './halvet-links';
import { useMessageEnvironment } from './message-context';
import { useHighlightedCode } from './use-highlighted-code';

const LANGUAGES_WITH_LINKS = /^(bash|shell|sh|text|txt)$/i;

export function BotCodeBlock({ code, language: given }: { code: string; language?: string }) {
  const language = given || 'text';
  const { texts, onOpenUri } = useMessageEnvironment();
  const pieces = onOpenUri && LANGUAGES_WITH_LINKS.test(language) ? splitAtHalvetUris(code) : [];
  const hasLinks = pieces.some(({ isUri }) => isUri);
  const lines = useHighlightedCode(code, language, !hasLinks);

  const linked = pieces.map(({ start, text, isUri }) =>
    isUri ? (
      <ResourceLink key={start} uri={text} onOpenUri={onOpenUri}>
        {text}
      </ResourceLink>
    ) : (
      text
    ),
  );
  return (
    <div className={classNames('kx-halvet-bot__code', language === 'text' && 'kx-halvet-bot__code--wrap')}>
      <CopyButton className="kx-halvet-bot__code-copy" text={code} labels={texts} />
      <pre>
        <code>{hasLinks ? linked : (lines?.map(renderLine) ?? code)}</code>
      </pre>
    </div>
  );
}

function renderLine(segments: TokenSegment[], line: number) {
  return [line > 0 && '\n', ...segments.map(renderSegment)];
}

function renderSegment({ text, types }: TokenSegment, position: number) {
  if (types.length === 0) return text;
  return (
    <span key={position} className={classNames('token', ...types)}>
      {text}
    </span>
  );
}
