import './fold.css';
import type { ReactNode } from 'react';

interface FoldButtonProps {
  isOpen: boolean;
  /** The button's labels when closed and when open. */
  labels: readonly [open: string, close: string];
  onToggle: () => void;
}

export function FoldButton({ isOpen, labels, onToggle }: FoldButtonProps) {
  return (
    <button type="button" className="kx-fold" aria-expanded={isOpen} onClick={onToggle}>
      {labels[isOpen ? 1 : 0]}
    </button>
  );
}

/** A clickable line that summarises collapsed content and toggles it. */
export function FoldBar({ isOpen, labels, onToggle, children }: FoldButtonProps & { children: ReactNode }) {
  return (
    <button type="button" className="kx-fold-bar" aria-expanded={isOpen} onClick={onToggle}>
      <span>{children}</span>
      <span className="kx-fold">{labels[isOpen ? 1 : 0]}</span>
    </button>
  );
}

interface FoldTextProps extends FoldButtonProps {
  text: string;
  /** Longer texts are collapsed. Shorter ones have no expand button, so they are never clamped. */
  limit: number;
  lines?: number;
  /** Shown to the left of the button. */
  note?: ReactNode;
}

export function FoldText({ text, limit, lines = 3, note, ...button }: FoldTextProps) {
  const isLong = text.length > limit;
  return (
    <>
      <div
        className="kx-fold-text"
        data-fold={isLong ? (button.isOpen ? 'open' : 'closed') : undefined}
        style={{ WebkitLineClamp: isLong && !button.isOpen ? lines : undefined }}
      >
        {text}
      </div>
      {(note || isLong) && (
        <div className="kx-fold-line">
          {note}
          {isLong && <FoldButton {...button} />}
        </div>
      )}
    </>
  );
}
