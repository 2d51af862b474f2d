import { Fragment } from 'react';

export interface TaskResultSummaryProps {
  description?: string;
  uri: string;
}

/** Shows a result's location. The URI may wrap after each level, but not inside its scheme. */
export function TaskResultSummary({ description, uri }: TaskResultSummaryProps) {
  return (
    <div className="kx-console__task-result-summary">
      {description && (
        <>
          <span className="kx-console__task-result-summary-label">{description}</span>{' '}
        </>
      )}
      <span className="kx-console__task-result-summary-uri">
        {uri.split(/(?<=\/)(?!\/|$)/).map((piece, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two levels may have the same name
          <Fragment key={i}>
            {i > 0 && <wbr />}
            {piece}
          </Fragment>
        ))}
      </span>
    </div>
  );
}
