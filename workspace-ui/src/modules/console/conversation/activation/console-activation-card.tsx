/*
 * Renders the card for each activation status. Checking and cancelled get a short notice without a
 * button. The other statuses share one layout with a cover, texts and a main button, whose label
 * depends on whether the bot is starting, has failed or can be enabled. The card keeps no state
 * and passes clicks to `onAction`.
 */
import './console-activation-card.css';
import { Button } from '@ui-base/controls/primitives/button';
import { LoadingNote } from '@ui-base/controls/primitives/loading-note';
import { lineIcon } from '@ui-base/icons/line-art';
import { classNames } from '@ui-base/text/class-names';
import type { ActivationStatus } from '@workspace-ui/modules/console/options/chat-options';
import { type MouseEvent, type ReactNode, useId } from 'react';
import { activationCardTexts } from '../../texts/activation-card-texts';
import { ActivationArtwork } from './activation-artwork';
import { isActivationError } from './chat-activation';

interface ConsoleActivationCardProps {
  status: ActivationStatus;
  /**
   * Undefined gives the standard title, while an empty string leaves the heading out. The
   * description works the same way.
   */
  title?: string;
  description?: string;
  media?: ReactNode;
  /** Replaces the cover, title and description. Null removes them. */
  intro?: ReactNode;
  actions?: ReactNode;
  /**
   * Disables the main button only; the host's own `actions` are not affected.
   */
  actionDisabled?: boolean;
  onAction?(event: MouseEvent<HTMLElement>): void;
}

/**
 * Appears only beside the enable label, not while starting or after a failure.
 */
const ArrowIcon = lineIcon(14, 'M2.5 7h9M8 3.5 11.5 7 8 10.5');

export function ConsoleActivationCard(props: ConsoleActivationCardProps) {
  const texts = activationCardTexts();
  const { status, title = texts.title, description = texts.description, media, intro } = props;
  // Has to be called before the early return below, so that the order of hooks is the same for
  // every status.
  const titleId = useId();
  // Only a running check is marked as busy, since a cancelled activation has nothing left to wait
  // for.
  if (status === 'checking' || status === 'cancelled') {
    return (
      <div className="kx-console-activation" aria-busy={status === 'checking'}>
        <div className="kx-console-activation__checking">
          {status === 'checking' ? <LoadingNote text={texts.checking} /> : texts.cancelled}
        </div>
      </div>
    );
  }

  const isStarting = status === 'starting';
  const hasFailed = isActivationError(status);
  // Every error status gets the same retry label. Which step is repeated is decided by the store.
  const idleLabel = hasFailed ? texts.retry : texts.enable;
  // Undefined and null differ for `intro`: undefined shows the standard cover and texts, null
  // shows neither, and other content takes their place. The section is labelled by the title only
  // when that heading is really rendered, or the id would point nowhere. Without a click handler
  // the button is disabled, except while starting, when it shows its loading state.
  return (
    <section
      className="kx-console-activation"
      aria-labelledby={intro === undefined && title ? titleId : undefined}
    >
      <div
        className={classNames(
          'kx-console-activation__main',
          intro != null && 'kx-console-activation__main--custom-intro',
        )}
      >
        {intro === undefined && (
          <div className="kx-console-activation__cover">{media ?? <ActivationArtwork />}</div>
        )}
        {intro === undefined && (title || description) && (
          <div className="kx-console-activation__copy">
            {title && (
              <h2 id={titleId} className="kx-console-activation__title">
                {title}
              </h2>
            )}
            {description && <p className="kx-console-activation__description">{description}</p>}
          </div>
        )}
        {intro != null && <div className="kx-console-activation__intro">{intro}</div>}
        <div className="kx-console-activation__actions">
          <Button
            variant="primary"
            className="kx-console-activation__action kx-inline-button"
            loading={isStarting}
            disabled={props.actionDisabled || (!props.onAction && !isStarting)}
            onClick={props.onAction}
          >
            {isStarting ? texts.activating : idleLabel}
            {!isStarting && !hasFailed && <ArrowIcon aria-hidden />}
          </Button>
          {props.actions}
        </div>
      </div>
    </section>
  );
}
