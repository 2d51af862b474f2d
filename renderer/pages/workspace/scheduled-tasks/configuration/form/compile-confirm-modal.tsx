/*
 * Wraps the picker's confirm button and, while open, shows a dialog anchored to it. The component
 * holds no open or saving state of its own: both come in as props, and the buttons only call back.
 * Focus goes to the dialog's confirm button when it is ready, circles inside it on Tab, and
 * returns to the wrapped button after closing.
 */
import './compile-confirm-modal.css';
import { InfoIcon } from '@renderer/components/icons/line-icons';
import { PopoverSurface } from '@ui-base/controls/floating/popover-surface';
import { leavingEnd, tabStops } from '@ui-base/controls/floating/tab-order';
import { Button } from 'antd';
import { type KeyboardEvent, type ReactNode, useEffect, useId, useRef } from 'react';
import { useTranslate } from '../../frame/text-contexts';

interface CompileConfirmModalProps {
  isOpen: boolean;
  /**
   * While true, the confirm button shows its loading state and the other button reads "close" in
   * place of "cancel".
   */
  isSaving: boolean;
  /**
   * Has no effect during a save, when the button is loading and antd ignores its clicks anyway.
   */
  isConfirmDisabled: boolean;
  /**
   * Chooses between the two explanations and changes nothing else.
   */
  isImmediateUpdateAvailable: boolean;
  /** The picker's confirm button. */
  children: ReactNode;
  onConfirm(): void;
  onCancel(): void;
}

/** Asks before changed sources are saved. Only its two buttons close it. */
export function CompileConfirmModal(props: CompileConfirmModalProps) {
  const { isOpen, isSaving, isConfirmDisabled, isImmediateUpdateAvailable, children, onConfirm, onCancel } =
    props;
  const { t } = useTranslate();
  // Ties the title and text to the dialog for screen readers, with ids that stay unique if the
  // component is used twice.
  const id = useId();
  // The children can be any node, so the button inside is found through this span and not by a ref
  // of its own.
  const anchor = useRef<HTMLSpanElement>(null);
  const confirmButton = useRef<HTMLButtonElement>(null);

  // Remembers the previous state, so that focus moves only on the change from open to closed.
  // Without it, the first render of a closed dialog would pull focus to the button.
  const wasOpen = useRef(false);
  useEffect(() => {
    if (wasOpen.current && !isOpen) anchor.current?.querySelector('button')?.focus();
    wasOpen.current = isOpen;
  }, [isOpen]);

  return (
    <>
      <span ref={anchor}>{children}</span>
      {isOpen && (
        <PopoverSurface
          anchor={anchor}
          placement="top"
          alignment="end"
          role="alertdialog"
          aria-labelledby={`${id}-title`}
          aria-describedby={`${id}-text`}
          className="kx-compile-confirm"
          onReady={() => confirmButton.current?.focus()}
          onKeyDown={keepFocusInside}
        >
          <InfoIcon size={16} />
          <strong id={`${id}-title`}>
            {t('compile_configuration_confirm_sources_title', {}, '确认调整源目录吗？')}
          </strong>
          <p id={`${id}-text`}>
            {isImmediateUpdateAvailable
              ? t(
                  'compile_configuration_confirm_sources_next_run',
                  {},
                  '调整后的源目录在下次编译时生效，也可在保存后点击右上方“立即更新”执行一次编译',
                )
              : t('compile_preview_confirm_sources_next_run', {}, '调整后的源目录在下次编译时生效。')}
          </p>
          <footer>
            <Button type="text" size="small" onClick={onCancel}>
              {isSaving ? t('close', {}, '关闭') : t('cancel', {}, '取消')}
            </Button>
            <Button
              ref={confirmButton}
              type="primary"
              size="small"
              loading={isSaving}
              disabled={isConfirmDisabled && !isSaving}
              onClick={onConfirm}
            >
              {t('confirm', {}, '确定')}
            </Button>
          </footer>
        </PopoverSurface>
      )}
    </>
  );
}

/**
 * Keeps the Tab key from leaving the dialog.
 */
function keepFocusInside(event: KeyboardEvent<HTMLElement>): void {
  const end = leavingEnd(event, event.currentTarget);
  // Keys that wouldn't carry focus past either end keep their normal effect.
  if (!end) return;
  event.preventDefault();
  // Leaving at the end leads to the first stop, and leaving at the start to the last, as at(-1)
  // counts from the back. From the confirm button, Tab thus goes to cancel, and Shift+Tab goes
  // back.
  tabStops(event.currentTarget)
    .at(end === 'end' ? 0 : -1)
    ?.focus();
}
