/*
 * Draws the first URI as a shortened button with a remove action, and a "+n" button when further
 * URIs follow. A host can draw the tag itself through `renderSourceTag`, which gets the same URI
 * button and remove action that the built-in markup uses. Nothing is stored here: removing and
 * showing all are passed to the callbacks, and the owner hands down the new list.
 */
import { displayHalvetUri } from '@ui-base/resource-uri/display-uri';
import { useTextTruncation } from '@ui-base/text/use-text-truncation';
import { compileCardLabels } from '@workspace-ui/components/context-picker/compile/compile-card-labels';
import { RemoveIcon } from '@workspace-ui/icons/remove-icon';
import type { FieldScope } from './field-scope';
import { SelectionPopover } from './selection-popover';

interface CompileSourceTagsProps {
  /** At least one. */
  uris: readonly string[];
  scope: FieldScope;
  disabled: boolean;
  isPickerOpen: boolean;
  onRemove(uri: string): void;
  onShowAll(): void;
}

/** The first source as a tag, followed by the number of further ones. */
export function CompileSourceTags(props: CompileSourceTagsProps) {
  const { uris, scope, disabled, isPickerOpen, onRemove, onShowAll } = props;
  const { onOpenUri, renderSourceTag } = scope;
  const labels = compileCardLabels();
  const [first = ''] = uris;
  const { ref, truncated } = useTextTruncation(first);
  // An open picker silences both popovers, but unlike `disabled` it leaves the buttons usable.
  const hidesPopovers = disabled || isPickerOpen;
  // Undefined while disabled, so that neither the built-in tag nor the host's own tag is given a
  // remove action. The owner is told the URI, not its position.
  const remove = disabled
    ? undefined
    : { label: labels.removeDirectory(first), onRemove: () => onRemove(first) };

  // The popover repeats the URI only if the button cuts it off. Without `onOpenUri` the button
  // still shows the URI but can't be pressed.
  const uriButton = (
    <SelectionPopover uris={[first]} disabled={hidesPopovers || !truncated}>
      <button
        ref={ref}
        type="button"
        className="kx-halvet-bot__compile-source-uri"
        disabled={disabled || !onOpenUri}
        onClick={() => onOpenUri?.(first)}
      >
        {displayHalvetUri(first)}
      </button>
    </SelectionPopover>
  );
  return (
    <div className="kx-halvet-bot__compile-source-tags">
      {renderSourceTag ? (
        <span className="kx-halvet-bot__compile-source-tag-slot">{renderSourceTag(uriButton, remove)}</span>
      ) : (
        <span className="kx-halvet-bot__compile-source-tag">
          {uriButton}
          {remove && (
            <button
              type="button"
              className="kx-halvet-bot__compile-source-remove"
              aria-label={remove.label}
              onClick={remove.onRemove}
            >
              <RemoveIcon width={12} height={12} aria-hidden="true" />
            </button>
          )}
        </span>
      )}
      {uris.length > 1 && (
        <SelectionPopover uris={uris} disabled={hidesPopovers}>
          <button
            type="button"
            className="kx-halvet-bot__compile-source-count"
            aria-label={labels.viewAllSources(uris.length)}
            disabled={disabled}
            onClick={onShowAll}
          >
            +{uris.length - 1}
          </button>
        </SelectionPopover>
      )}
    </div>
  );
}
