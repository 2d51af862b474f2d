import './dialog.css';
import { useEscapeLayer } from '@ui-base/controls/floating/escape-layers';
import { useUiLocale } from '@ui-base/language/locale-context';
import type { UiLocale } from '@ui-base/language/ui-language';
import { useSurfaceActive } from '@ui-base/surface/surface-active';
import { classNames } from '@ui-base/text/class-names';
import { translate } from '@workspace-ui/i18n/translate';
import { RemoveIcon } from '@workspace-ui/icons/remove-icon';
import { RequestNotices } from '@workspace-ui/notices/request-notices';
import { Modal } from 'antd';
import { type CSSProperties, type ReactNode, type RefObject, useEffect, useEffectEvent, useId } from 'react';
import { useDialogFocus } from './use-dialog-focus';

export interface DialogProps {
  open: boolean;
  /** The dialog's accessible name, even when the title is hidden. */
  title: ReactNode;
  showTitle?: boolean;
  /** Receives the focus on close if the previously focused element is gone. */
  triggerRef?: RefObject<HTMLElement | null>;
  id?: string;
  className?: string;
  style?: CSSProperties;
  locale?: UiLocale;
  /** Without it only the host can close the dialog. */
  onClose?(): void;
  afterClose?(): void;
  /** Focused on open, in preference to an element marked `data-autofocus`. */
  initialFocusRef?: RefObject<HTMLElement | null>;
  closeLabel?: string;
  closeIcon?: ReactNode;
  maskClosable?: boolean;
  children: ReactNode;
}

export function Dialog({
  open,
  title,
  showTitle = false,
  triggerRef,
  id,
  className,
  style,
  locale: givenLocale,
  onClose,
  afterClose,
  initialFocusRef,
  closeLabel,
  closeIcon = <RemoveIcon width={16} height={16} />,
  maskClosable = true,
  children,
}: DialogProps) {
  const key = useId();
  const locale = useUiLocale(givenLocale);
  const active = useSurfaceActive();
  const focus = useDialogFocus({ open, active, initialFocusRef, triggerRef, afterClose });
  const { content, focusFirst, onClosed, onContentGone } = focus;
  useEscapeLayer(open && active);

  if (!active && !open) return null;
  return (
    <Modal
      open={open}
      // An open dialog keeps what was typed into it while its panel is hidden.
      styles={{ root: { display: active ? undefined : 'none' } }}
      keyboard={active}
      className={classNames('kx-dialog', className)}
      width={style?.width ?? 'var(--kx-ui-modal-width)'}
      style={style}
      title={<span className={showTitle ? 'kx-dialog-visible-title' : 'kx-dialog-name'}>{title}</span>}
      footer={null}
      destroyOnHidden
      focusable={{ trap: true, focusTriggerAfterClose: false }}
      mask={{ closable: maskClosable }}
      closable={
        onClose ? { closeIcon, 'aria-label': closeLabel ?? translate('feedback_close_modal', '关闭') } : false
      }
      onCancel={onClose}
      afterOpenChange={(isOpen) => isOpen && focusFirst()}
      afterClose={onClosed}
    >
      <RequestNotices locale={locale} modal={key}>
        <div ref={content} id={id} lang={locale} className="kx-dialog-content">
          {children}
        </div>
        {/* Set the focus on mount, before antd focuses the close button. */}
        <ContentLifecycle onMount={focusFirst} onGone={onContentGone} />
      </RequestNotices>
    </Modal>
  );
}

interface ContentLifecycleProps {
  onMount(): void;
  onGone(): void;
}

/** Reports when the dialog's content mounts and unmounts. */
function ContentLifecycle({ onMount, onGone }: ContentLifecycleProps) {
  const mount = useEffectEvent(onMount);
  const leave = useEffectEvent(onGone);
  useEffect(() => {
    mount();
    return () => leave();
  }, []);
  return null;
}
