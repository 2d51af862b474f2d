/*
 * Draws placeholder shapes for a heading, a subtitle, three action rows and a composer, without
 * any state, and leaves their look to the stylesheet.
 */
import './console-skeleton.css';

/** The outline of a mode's view while its code loads. */
export function ConsoleSkeleton({ label }: { label: string }) {
  // The outer element announces the label as a status, while the shapes are hidden from assistive
  // technology because they carry no content.
  return (
    <div className="kx-console-skeleton" role="status" aria-label={label}>
      <div className="kx-console-skeleton__layout" aria-hidden>
        <div className="kx-console-skeleton__body">
          <i className="kx-console-skeleton__heading" />
          <i className="kx-console-skeleton__subtitle" />
          <div className="kx-console-skeleton__actions">
            {[1, 2, 3].map((row) => (
              <div key={row} className="kx-console-skeleton__action">
                <i className="kx-console-skeleton__action-icon" />
                <i className="kx-console-skeleton__action-label" />
                <i className="kx-console-skeleton__action-detail" />
              </div>
            ))}
          </div>
        </div>
        <div className="kx-console-skeleton__composer">
          <i className="kx-console-skeleton__prompt" />
          <i className="kx-console-skeleton__send" />
        </div>
      </div>
    </div>
  );
}
