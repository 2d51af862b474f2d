import './steady-text.css';

interface SteadyTextProps {
  text: string | number;
  /** Another text that may take this one's place. Defaults to the same, which in a tab can turn bold. */
  reserve?: string | number;
}

/** A text that is at least as wide as `reserve`, so that its neighbours don't move when it changes. */
export const SteadyText = ({ text, reserve = text }: SteadyTextProps) => (
  <span className="kx-steady-text" data-reserve={reserve}>
    {text}
  </span>
);
