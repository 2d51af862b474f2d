/*
 * Draws one labelled line of a form whose value is plain text or a summary of paths. The outer row
 * creates the label's id and passes it to a render function, so that the control inside can name
 * itself after the label. The value row builds on that: it prepares tooltip and content once, then
 * puts the same content in a button when it gets an edit callback and in a plain box otherwise.
 */
import { ChevronIcon, FolderIcon } from '@renderer/components/icons/line-icons';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { MiddleEllipsisPath } from '@workspace-ui/components/middle-ellipsis-path/middle-ellipsis-path';
import { type ReactNode, useId } from 'react';

interface ConfigurationRowProps {
  label: string;
  description?: string;
  children(labelId: string): ReactNode;
}

export function ConfigurationRow({ label, description, children }: ConfigurationRowProps) {
  const id = useId();
  return (
    <div className="kx-compile-form__row">
      <div className="kx-compile-form__label">
        <span id={id}>{label}</span>
        {description && <small>{description}</small>}
      </div>
      {children(id)}
    </div>
  );
}

interface ValueRowProps {
  label: string;
  description?: string;
  /** The first is shown, with the number of the others. */
  paths?: readonly string[];
  /** Shown when there are no paths. */
  text: string;
  isPlaceholder?: boolean;
  /**
   * Also decides whether a read-only box that shows a path can be reached by keyboard, because a
   * plain box takes no focus without a `tabIndex`.
   */
  hasTooltip: boolean;
  disabled?: boolean;
  /** Without it, the row is read-only. */
  onEdit?(button: HTMLElement): void;
}

/** A row that shows a value, as a button that opens its editor or as a static box. */
export function ValueRow(props: ValueRowProps) {
  const { label, description, paths, text, isPlaceholder, hasTooltip, disabled, onEdit } = props;
  // The button refers to this id after the label's id, so its accessible name is the label
  // followed by the current value.
  const valueId = useId();
  // An empty list leaves `firstPath` undefined, so `text` is shown. The folder icon still appears,
  // as it depends on `paths` alone.
  const [firstPath] = paths ?? [];
  // Three paths give a tooltip of three lines, while the row itself shows the first path and "+2".
  // Each path is its own React key, so the list must hold no duplicates.
  const tooltip = paths && firstPath ? paths.map((path) => <div key={path}>{path}</div>) : text;
  // `data-placeholder` is undefined rather than false when it doesn't apply, because React would
  // write false into a data attribute as the text "false".
  const content = (
    <>
      {paths && <FolderIcon size={16} />}
      <span
        id={valueId}
        className="kx-compile-form__value"
        data-placeholder={(isPlaceholder && !firstPath) || undefined}
      >
        {paths && firstPath ? (
          <CompilePathSummary value={firstPath} additionalCount={paths.length - 1} />
        ) : (
          text
        )}
      </span>
    </>
  );

  return (
    <ConfigurationRow label={label} description={description}>
      {(labelId) => (
        <Tooltip content={tooltip} disabled={!hasTooltip} focusVisibleOnly>
          {onEdit ? (
            <button
              type="button"
              className="kx-compile-form__box"
              aria-haspopup="dialog"
              aria-labelledby={`${labelId} ${valueId}`}
              disabled={disabled}
              onClick={(event) => onEdit(event.currentTarget)}
            >
              {content}
              <ChevronIcon size={12} />
            </button>
          ) : (
            <div className="kx-compile-form__box" tabIndex={hasTooltip && firstPath ? 0 : undefined}>
              {content}
            </div>
          )}
        </Tooltip>
      )}
    </ConfigurationRow>
  );
}

/**
 * The path's own tooltip is off, since the row already wraps the value in one that lists the full
 * paths. A single path has a count of 0 and gets no badge.
 */
function CompilePathSummary({ value, additionalCount }: { value: string; additionalCount: number }) {
  return (
    <>
      <span className="kx-compile-form__path">
        <MiddleEllipsisPath value={value} isTooltipEnabled={false} />
      </span>
      {additionalCount > 0 && <span className="kx-compile-form__count">+{additionalCount}</span>}
    </>
  );
}
