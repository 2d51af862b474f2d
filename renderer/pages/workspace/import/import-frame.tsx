import './import-frame.css';
import { keepFocusInDialog } from '@renderer/shell/focus-keeper';
import { classNames } from '@ui-base/text/class-names';
import { Modal } from 'antd';
import { type ReactNode, useEffect, useId, useState } from 'react';

interface ImportFrameProps {
  title: string;
  width: number;
  children: ReactNode;
  onClose(): void;
}

/** A modal that is open for as long as it is mounted, so every opening starts with empty fields. */
export function ImportFrame({ title, width, children, onClose }: ImportFrameProps) {
  // antd restores the focus only after its closing animation, which an unmount skips.
  const [opener] = useState(document.activeElement);
  const [isEdited, setEdited] = useState(false);
  useEffect(() => () => (opener as HTMLElement | null)?.focus(), [opener]);

  return (
    <Modal
      open
      className="kx-import"
      title={title}
      width={width}
      footer={null}
      mask={{ closable: false }}
      focusable={{ trap: false }}
      // One key press must not throw away a filled form.
      keyboard={!isEdited}
      onCancel={onClose}
    >
      <div ref={keepFocusInDialog} onInput={() => setEdited(true)}>
        {children}
      </div>
    </Modal>
  );
}

/** The scrolling fields of a dialog. */
export const DialogFields = ({ children }: { children: ReactNode }) => (
  <div className="kx-import__fields">{children}</div>
);

/** The button row below the fields, which stays in view. */
export const DialogButtons = ({ children }: { children: ReactNode }) => (
  <div className="kx-import__buttons">{children}</div>
);

interface FieldProps {
  className?: string;
  label: ReactNode;
  /** Controls at the right end of the label's line. */
  actions?: ReactNode;
  children: ReactNode;
}

/** A labelled group of controls. */
export function FieldGroup({ className, label, actions, children }: FieldProps) {
  const id = useId();
  return (
    <fieldset className={classNames('kx-import__field', className)} aria-labelledby={id}>
      <div className="kx-import__label">
        <span id={id}>{label}</span>
        {actions}
      </div>
      {children}
    </fieldset>
  );
}

/** Controls side by side. Text fields and groups share the width. */
export const FieldRow = ({ children }: { children: ReactNode }) => (
  <div className="kx-import__row">{children}</div>
);
