/*
 * Arranges an error's parts for tight spaces, either as a single row or as a card with the
 * description under the title. Both layouts receive the toggle and the actions ready-made and put
 * their text into an `OverflowTooltip`. Neither shows a built-in drawing by its name; an icon has
 * to be passed as a node.
 */
import { AlertIcon } from './alert-icon';
import type { ErrorParts } from './error-content-props';
import { OverflowTooltip } from './overflow-tooltip';

const SEPARATOR = ' — ';

/** A one-line error for lists and panels. */
export function InlineError({ title, description, illustration, toggle, actions }: ErrorParts) {
  // Title and description can be any node, so the tooltip's text is read from the rendered spans.
  // `Failed` and `No access` give `Failed — No access`; an empty part is dropped together with its
  // separator.
  const readParts = (line: HTMLElement) =>
    [...line.children]
      .map((part) => part.textContent.trim())
      .filter(Boolean)
      .join(SEPARATOR);
  return (
    <div className="kx-error-content__inline-row">
      {illustration && typeof illustration !== 'string' && (
        <span className="kx-error-content__inline-icon">{illustration}</span>
      )}
      <OverflowTooltip className="kx-error-content__inline-text" tooltip={readParts}>
        <span>{title}</span>
        {description && <span className="kx-error-content__inline-description">{description}</span>}
      </OverflowTooltip>
      {toggle}
      {actions}
    </div>
  );
}

/** A small error card, with the reason below the title. */
export function InlineCardError({ title, description, illustration, toggle, actions }: ErrorParts) {
  // A string is taken for the name of a drawing and not for an icon, so the card shows the alert
  // sign instead, as it does for undefined. Only null leaves the icon out.
  const hasOwnIcon = illustration && typeof illustration !== 'string';
  return (
    <div className="kx-error-content__inline-card-main">
      <div className="kx-error-content__inline-card-body">
        <div className="kx-error-content__inline-card-head">
          {illustration !== null && (
            <span className="kx-error-content__inline-card-icon">
              {hasOwnIcon ? illustration : <AlertIcon />}
            </span>
          )}
          <OverflowTooltip className="kx-error-content__inline-card-title">{title}</OverflowTooltip>
        </div>
        {description && (
          <OverflowTooltip className="kx-error-content__inline-card-description">
            {description}
          </OverflowTooltip>
        )}
      </div>
      {(toggle || actions) && (
        <div className="kx-error-content__inline-card-controls">
          {toggle}
          {actions}
        </div>
      )}
    </div>
  );
}
