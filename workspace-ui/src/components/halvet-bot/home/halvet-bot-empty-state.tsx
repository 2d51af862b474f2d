/*
 * Fills the panel when there is no conversation to show, with either the host's content or a
 * welcome screen of pictures, title, description and quick inputs.
 */
import './home.css';
import { UiIcon } from '@workspace-ui/icons/ui-icon';
import type { ReactNode } from 'react';
import type { BotTexts } from '../texts/halvet-bot-texts';
import { QuickInputRow, type QuickInputRowProps } from './quick-input-row';

interface HalvetBotEmptyStateProps extends QuickInputRowProps {
  /** Replaces the welcome screen. */
  content?: ReactNode;
  texts: BotTexts;
}

/**
 * What remains after `content` and `texts` goes to `QuickInputRow` as it is. The row draws nothing
 * without items, so the welcome text can stand alone.
 */
export function HalvetBotEmptyState({ content, texts, ...quickInputRow }: HalvetBotEmptyStateProps) {
  // Null and undefined both lead to the welcome screen. Other values replace it, even `false`,
  // which leaves the box empty.
  if (content != null) return <div className="kx-halvet-bot__empty">{content}</div>;
  return (
    <div className="kx-halvet-bot__empty kx-halvet-bot__empty--welcome">
      <div className="kx-halvet-bot__home">
        <div className="kx-halvet-bot__home-intro">
          <div className="kx-halvet-bot__home-art" aria-hidden="true">
            <span className="kx-halvet-bot__home-bulb">
              <UiIcon name="bulb" width={24} height={24} />
            </span>
            <span className="kx-halvet-bot__home-book">
              <UiIcon name="book" width={24} height={24} viewBox="-2.833333 -3.5 20 19.2" />
            </span>
            <span className="kx-halvet-bot__home-video">
              <UiIcon name="video" width={24} height={24} />
            </span>
          </div>
          <div className="kx-halvet-bot__home-text">
            <h2>{texts.welcomeTitle}</h2>
            <p>{texts.welcomeDescription}</p>
          </div>
        </div>
        <QuickInputRow {...quickInputRow} />
      </div>
    </div>
  );
}
