/*
 * Sets up the panel's surroundings: the locale, an outer error boundary, the exposure event and
 * the root element. Inside them it draws the host's children or, without any, the standard layout,
 * which receives all the props.
 */
import './halvet-bot.css';
import { LocaleProvider } from '@ui-base/language/locale-context';
import { classNames } from '@ui-base/text/class-names';
import { useExposureEvent } from '@workspace-ui/analytics/use-exposure-event';
import { ErrorBoundary } from '@workspace-ui/components/error-boundary/error-boundary';
import { withMonitoring } from '@workspace-ui/monitoring/with-monitoring';
import { BotLayout } from './bot-layout';
import type { HalvetBotProps } from './halvet-bot-props';
import { rootAttributes } from './root-attributes';
import { useBotRenderErrorTexts } from './texts/render-error-texts';

function HalvetBotView(props: HalvetBotProps) {
  const errorTexts = useBotRenderErrorTexts();
  const exposureRef = useExposureEvent('console_chat_panel_show');
  // A new `listKey` resets the boundary, so a conversation that failed to render doesn't block the
  // next one. `ref` and `className` come after the spread attributes and therefore win over them.
  return (
    <LocaleProvider locale={props.locale}>
      <ErrorBoundary
        message={errorTexts.bot}
        fallback={props.slots?.errorFallback}
        resetKeys={[props.listKey]}
      >
        <div
          {...rootAttributes(props)}
          ref={exposureRef}
          className={classNames('kx-halvet-bot', props.className)}
        >
          {props.children ?? <BotLayout panel={props} />}
        </div>
      </ErrorBoundary>
    </LocaleProvider>
  );
}

/** Shows a conversation with the bot and lets the user answer. The host owns all of the conversation's state. */
export const HalvetBot = withMonitoring(HalvetBotView, 'HalvetBot');
