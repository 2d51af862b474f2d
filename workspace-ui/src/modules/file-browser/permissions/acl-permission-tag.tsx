import './acl-permission-tag.css';
import { Popover } from '@ui-base/controls/floating/popover';
import { useTimer } from '@ui-base/controls/floating/use-timer';
import { Button } from '@ui-base/controls/primitives/button';
import { ErrorContent } from '@workspace-ui/components/error-content/error-content';
import { ArrowRightIcon } from '@workspace-ui/icons/interface-icons';
import type { AclLevel } from '@workspace-ui/server/acl-report';
import { type PointerEvent, type RefObject, useEffect, useRef, useState } from 'react';
import type { AclTexts } from './acl-texts';
import { levelDescription, levelLabel } from './level-texts';

interface AclPermissionTagProps {
  level: AclLevel;
  text: AclTexts;
  triggerRef: RefObject<HTMLButtonElement | null>;
  onManage(): void;
}

// Long enough for the pointer to cross from the tag to its popover.
const CLOSE_DELAY_MS = 150;

/** Shows the user's level on the open node. Its popover explains the level and leads managers to the dialog. */
export function AclPermissionTag({ level, text, triggerRef, onManage }: AclPermissionTagProps) {
  const [openedBy, setOpenedBy] = useState<'hover' | 'click' | 'keyboard'>();
  const detail = useRef<HTMLDivElement>(null);
  const manageButton = useRef<HTMLButtonElement>(null);
  const timer = useTimer();
  const close = () => setOpenedBy(undefined);

  useEffect(() => {
    if (openedBy !== 'keyboard') return;
    // The popover can take the focus only once it has been placed.
    const frame = requestAnimationFrame(() => manageButton.current?.focus());
    return () => cancelAnimationFrame(frame);
  }, [openedBy]);

  const onPointerEnter = ({ pointerType }: PointerEvent) => {
    timer.stop();
    if (pointerType === 'mouse') setOpenedBy((current) => current ?? 'hover');
  };
  const onPointerLeave = ({ pointerType }: PointerEvent) => {
    if (pointerType !== 'mouse') return;
    timer.start(() => detail.current?.contains(document.activeElement) || close(), CLOSE_DELAY_MS);
  };
  const manage = () => {
    triggerRef.current?.focus();
    close();
    onManage();
  };

  const content = (
    <div ref={detail} onPointerEnter={onPointerEnter} onPointerLeave={onPointerLeave}>
      <p>{levelDescription(level, text)}</p>
      <p className="kx-file-browser-acl__effective">{`${text.effectivePermission}: ${levelLabel(level, text)}`}</p>
      {level === 'manage' && (
        <Button ref={manageButton} variant="text" size="small" onClick={manage}>
          {text.manage}
          <ArrowRightIcon width={12} height={12} />
        </Button>
      )}
    </div>
  );
  return (
    <Popover
      trigger="click"
      placement="bottom"
      alignment="end"
      className="kx-file-browser-acl-tag-detail"
      ariaLabel={text.effectivePermission}
      // A click that follows the hover must not close what the hover has just opened.
      clickToClose={openedBy !== 'hover'}
      open={openedBy !== undefined}
      onOpenChange={(open) => open || close()}
      content={content}
    >
      <button
        ref={triggerRef}
        type="button"
        className="kx-file-browser-acl__tag"
        aria-haspopup="dialog"
        onClick={({ detail: clickCount }) => setOpenedBy(clickCount === 0 ? 'keyboard' : 'click')}
        onPointerEnter={onPointerEnter}
        onPointerLeave={onPointerLeave}
      >
        {levelLabel(level, text)}
      </button>
    </Popover>
  );
}

export function AclLookupError({ text, onRetry }: { text: AclTexts; onRetry(): void }) {
  return (
    <ErrorContent
      size="inline"
      role="status"
      className="kx-file-browser-acl__lookup-error"
      title={text.loadFailed}
      actions={
        <Button variant="text" size="small" onClick={onRetry}>
          {text.retry}
        </Button>
      }
    />
  );
}
