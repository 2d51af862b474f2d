/*
 * Draws the decorative picture of a window with a navigation, a folder and a book, which the
 * activation card uses as its cover when the host passes no media. It takes no props and is hidden
 * from assistive technology, so the empty `i` elements serve as mere shapes for the stylesheet.
 */
import { UiIcon } from '@workspace-ui/icons/ui-icon';

export function ActivationArtwork() {
  return (
    <div className="kx-console-activation__artwork" aria-hidden>
      <div className="kx-console-activation__window">
        <div className="kx-console-activation__window-bar">
          <i className="kx-console-activation__window-dots" />
          <i className="kx-console-activation__window-address" />
        </div>
        <div className="kx-console-activation__window-body">
          <div className="kx-console-activation__window-nav">
            <i />
            <i />
            <i />
            <i />
          </div>
          <div className="kx-console-activation__window-source">
            <UiIcon name="contextFolder" width={24} height={24} />
            <i />
            <i />
          </div>
          <div className="kx-console-activation__window-wiki">
            <UiIcon name="book" width={18} height={18} />
            <i />
            <i />
            <i />
          </div>
        </div>
      </div>
    </div>
  );
}
