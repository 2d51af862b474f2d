/*
 * Shows the chosen references as rows of tags, with an icon, a path and a remove button. The first
 * few are drawn directly, and the rest go into a popover behind a "+n" button. Both places use the
 * same row renderer, so opening and removing work alike in them. The list belongs to the caller,
 * and a removal is only reported to it.
 */
import { Popover } from '@ui-base/controls/floating/popover';
import { Button } from '@ui-base/controls/primitives/button';
import { ResourceLink } from '@workspace-ui/components/resource-link/resource-link';
import { fillPlaceholders } from '@workspace-ui/i18n/translate';
import { UiIcon } from '@workspace-ui/icons/ui-icon';
import { type ReactNode, useState } from 'react';
import type { BotReference } from '../model/bot-message';
import type { BotTexts } from '../texts/halvet-bot-texts';
import { ReferenceIcon, ReferencePath } from './reference-label';

/**
 * The overflow button hangs on the row with this number, so the value must be at least 1.
 */
const VISIBLE_TAGS = 5;

interface ReferenceTagsProps {
  references: readonly BotReference[];
  texts: BotTexts;
  disabled: boolean;
  onRemove(reference: BotReference): void;
  onOpenUri?(uri: string): void;
}

export function ReferenceTags({ references, texts, disabled, onRemove, onOpenUri }: ReferenceTagsProps) {
  // Without references there is no container either, so no empty box takes up space.
  if (references.length === 0) return null;
  const hidden = references.slice(VISIBLE_TAGS);

  // The URI is the React key, so the list must not hold the same URI twice; addReference sees to
  // that. Without onOpenUri the path is plain text, but the reference can still be removed.
  const renderRow = (reference: BotReference, trailing?: ReactNode) => {
    const { uri } = reference;
    const path = <ReferencePath reference={reference} />;
    return (
      <div key={uri} className="kx-halvet-bot__reference-row" data-reference-row="">
        <span className="kx-halvet-bot__reference-tag">
          <ReferenceIcon reference={reference} />
          {onOpenUri ? (
            <ResourceLink
              className="kx-halvet-bot__reference-open"
              uri={uri}
              aria-label={fillPlaceholders(texts.openReference, { uri })}
              onOpenUri={onOpenUri}
            >
              {path}
            </ResourceLink>
          ) : (
            path
          )}
          <Button
            variant="text"
            className="kx-halvet-bot__reference-remove"
            aria-label={`${texts.removeReference}: ${uri}`}
            disabled={disabled}
            onClick={() => onRemove(reference)}
          >
            <UiIcon name="contextClose" width={14} height={14} />
          </Button>
        </span>
        {trailing}
      </div>
    );
  };
  // With 7 references, 5 are shown, 2 are hidden and the button reads "+2". With 5 or fewer this
  // is false and nothing is added.
  const overflow = hidden.length > 0 && (
    <ReferenceOverflow count={hidden.length} label={texts.reference}>
      {hidden.map((reference) => renderRow(reference))}
    </ReferenceOverflow>
  );

  // The overflow goes to index 4, the fifth row. That row exists whenever anything is hidden, so
  // the button can't get lost.
  return (
    <div className="kx-halvet-bot__reference-tags">
      {references
        .slice(0, VISIBLE_TAGS)
        .map((reference, index) => renderRow(reference, index === VISIBLE_TAGS - 1 && overflow))}
    </div>
  );
}

function ReferenceOverflow({
  count,
  label,
  children,
}: {
  count: number;
  label: string;
  children: ReactNode;
}) {
  // The pointer enters the button before it clicks, so hovering has already opened the popover by
  // then. That is why clickToClose is off: the click shouldn't shut it again.
  const [open, setOpen] = useState(false);
  return (
    <Popover
      trigger="click"
      placement="top"
      alignment="start"
      clickToClose={false}
      ariaLabel={label}
      open={open}
      onOpenChange={setOpen}
      content={<div className="kx-halvet-bot__reference-overflow">{children}</div>}
    >
      <Button size="small" className="kx-halvet-bot__reference-more" onMouseEnter={() => setOpen(true)}>
        +{count}
      </Button>
    </Popover>
  );
}
