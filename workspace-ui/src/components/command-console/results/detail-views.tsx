/*
 * Renders three kinds of command result: a previewed resource, a set of status rows and the lines
 * of a write. Each view hands its optional title to CardTitle and its text to LinkedText or
 * OutputText, with a mode that tells how addresses in that text are looked for. Values that aren't
 * strings or link lines are rendered as the nodes they are. The views keep no state of their own.
 */
import './detail-views.css';
import type { ReactNode } from 'react';
import {
  isLinkLine,
  type ResourcePreviewContent,
  type StatusContent,
  type WriteLine,
} from '../command-record';
import { ConsoleUriLink } from '../links/console-uri-link';
import { isUriField, type LinkMode } from '../links/find-links';
import { LinkedText } from '../links/linked-text';
import { CodeOutputBlock } from './code-output-block';
import { OutputText } from './output-text';
import { isJsonText } from './pretty-json';

/**
 * Without a title this yields undefined or an empty string, and React renders neither, so callers
 * pass the title on unchecked.
 */
export function CardTitle({ title, mode }: { title?: string; mode: LinkMode }) {
  return (
    title && (
      <div className="kx-command-console__card-title">
        <LinkedText text={title} mode={mode} />
      </div>
    )
  );
}

/**
 * The visible address is `uri`, while the link opens `navigationUri` when there is one. Content
 * that parses as a JSON object or array goes to a code block, and other content to a `pre` that
 * OutputText cuts when it is very long.
 */
export function ResourcePreviewView({
  content: { meta = [], description, uri, navigationUri, content },
  title,
}: {
  content: ResourcePreviewContent;
  title?: string;
}) {
  // Blank entries are dropped before joining, so ['a', '', 'b'] gives 'a · b'. If nothing is left,
  // the join gives an empty string and the description takes its place.
  const metaLine = meta.filter(Boolean).join(' · ') || description;
  return (
    <div className="kx-command-console__preview">
      {metaLine && (
        <div className="kx-command-console__result-meta">
          <LinkedText text={metaLine} mode="prose" />
        </div>
      )}
      <CardTitle title={title} mode="literal" />
      <div className="kx-command-console__preview-body">
        {uri && (
          <ConsoleUriLink uri={navigationUri ?? uri} className="kx-command-console__preview-uri">
            {uri}
          </ConsoleUriLink>
        )}
        {isJsonText(content) ? (
          <CodeOutputBlock text={content} />
        ) : (
          <pre className="kx-command-console__preview-content">
            <OutputText text={content} mode="prose" />
          </pre>
        )}
      </div>
    </div>
  );
}

/**
 * Labels serve as React keys, so they have to be unique within one result. The label also decides
 * whether a string value counts as one whole URI.
 */
export function StatusView({ rows, title }: Pick<StatusContent, 'rows' | 'title'>) {
  return (
    <div className="kx-command-console__status">
      <CardTitle title={title} mode="prose" />
      <dl className="kx-command-console__status-rows">
        {rows.map(({ label, value, variant = 'inline' }) => (
          <div key={label} className="kx-command-console__status-row" data-variant={variant}>
            <dt className="kx-command-console__status-label">{label}</dt>
            <dd
              className="kx-command-console__status-value"
              data-multiline={String(value).includes('\n') ? '' : undefined}
            >
              {typeof value === 'string' ? (
                <LinkedText
                  text={value}
                  mode={isJsonText(value) ? 'json' : 'literal'}
                  wholeUri={isUriField(label)}
                />
              ) : (
                value
              )}
            </dd>
          </div>
        ))}
      </dl>
    </div>
  );
}

export function WriteResultView({ lines, title }: { lines: readonly WriteLine[]; title?: string }) {
  return (
    <div className="kx-command-console__write">
      <CardTitle title={title} mode="prose" />
      <div className="kx-command-console__write-lines">
        {lines.map((line, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a line has no identity but its place
          <div key={index} className="kx-command-console__write-line">
            {renderLine(line)}
          </div>
        ))}
      </div>
    </div>
  );
}

/**
 * Narrows the line step by step: what is neither a string nor a link line is a node that React can
 * render directly.
 */
function renderLine(line: WriteLine): ReactNode {
  if (typeof line === 'string') return <LinkedText text={line} mode="prose" />;
  if (!isLinkLine(line)) return line;
  return (
    <>
      {line.label}: <ConsoleUriLink uri={line.uri}>{line.uri}</ConsoleUriLink>
    </>
  );
}
