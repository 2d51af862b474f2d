/*
 * Shared pieces from which the dashboard's sections and the trajectory detail are built: a
 * placeholder for a section without content, titles with a count, a row for a trajectory's URI,
 * and a button that copies content. They hold no state; data and labels come in as props, and
 * opening a URI is left to the caller's callback.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { copyText } from '@ui-base/copying/copy-text';
import { displayHalvetUri } from '@ui-base/resource-uri/display-uri';
import { DashboardState, type LoadState } from '@workspace-ui/components/dashboard-state/dashboard-state';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';
import { MiddleEllipsisPath } from '@workspace-ui/components/middle-ellipsis-path/middle-ellipsis-path';
import { CopyTextButton } from '@workspace-ui/components/path-copy/copy-text-button';
import { PathCopyButton } from '@workspace-ui/components/path-copy/path-copy-button';
import type { ReactNode } from 'react';
import type { ExperienceDashboardLabels } from './experience-dashboard-labels';
import type { ExperienceSectionContext } from './experience-dashboard-props';

export interface SectionProps {
  context: ExperienceSectionContext;
  text: ExperienceDashboardLabels;
}

interface SectionStateProps {
  state?: LoadState;
  text: ExperienceDashboardLabels;
  empty: string;
  skeletonRows: number;
}

/**
 * The empty message is passed as the children of DashboardState, so the caller needs just one
 * element for loading, failure and emptiness.
 */
export function SectionState({ state, text, empty, skeletonRows }: SectionStateProps) {
  return (
    <DashboardState state={state} text={text} skeletonRows={skeletonRows}>
      <EmptyState illustration="chart" size="compact" title={empty} />
    </DashboardState>
  );
}

/**
 * A total of 0 is shown, as in "Title · 0"; just an undefined total leaves the title bare.
 */
export const withTotal = (title: string, total: number | undefined): string =>
  total === undefined ? title : `${title} · ${total}`;

interface TrajectoryUriProps {
  uri?: string;
  text: ExperienceDashboardLabels;
  /** Shows the file's name in bold. */
  isHeading?: boolean;
  onOpen?(uri: string): void;
  children?: ReactNode;
}

/** A trajectory's URI with buttons to copy and to open it. */
export function TrajectoryUri({ uri, text, isHeading, onOpen, children }: TrajectoryUriProps) {
  // Returns true only after the copying has finished; a rejection from `copyText` passes on to the
  // button. The button is disabled without a `uri`, so the fallback text is there for the type.
  const copy = async () => {
    await copyText(uri ?? '');
    return true;
  };
  // Without a `uri` a dash takes the path's place, and the buttons stay in the row but are
  // disabled.
  return (
    <div className="kx-experience-dashboard__uri">
      {!uri && '—'}
      {uri &&
        (isHeading ? (
          <HeadingPath value={uri} />
        ) : (
          <MiddleEllipsisPath value={uri} tooltipContent={displayHalvetUri(uri)} />
        ))}
      <PathCopyButton
        label={text.copyTrajectoryUri}
        successLabel={text.trajectoryUriCopied}
        failureLabel={text.copyFailed}
        disabled={!uri}
        onClick={copy}
      />
      <Button variant="text" size="small" disabled={!uri || !onOpen} onClick={() => uri && onOpen?.(uri)}>
        {text.open}
      </Button>
      {children}
    </div>
  );
}

function HeadingPath({ value }: { value: string }) {
  const shown = displayHalvetUri(value);
  // For "a/b/c.md" the last slash is at 3, so the name starts at 4 and "c.md" is bold. Without a
  // slash, -1 + 1 gives 0 and the whole text is bold.
  const nameStart = shown.lastIndexOf('/') + 1;
  return (
    <span className="kx-experience-dashboard__heading-path" title={shown}>
      <span>{shown.slice(0, nameStart)}</span>
      <strong>{shown.slice(nameStart)}</strong>
    </span>
  );
}

/**
 * An empty `value` is passed on as undefined, so the button treats empty content and content that
 * hasn't arrived alike.
 */
export function CopyContentButton({ value, text }: { value?: string; text: ExperienceDashboardLabels }) {
  return (
    <CopyTextButton
      value={value || undefined}
      labels={{ idle: text.copy, copied: text.copied, failed: text.copyFailed }}
    />
  );
}
