/*
 * Chooses between the cards for several steps and the card for a single request, and wraps either
 * in an error boundary and a scope for notices.
 */
import { useTranslationRevision } from '@ui-base/language/locale-context';
import { ErrorBoundary } from '@workspace-ui/components/error-boundary/error-boundary';
import { translate } from '@workspace-ui/i18n/translate';
import { RequestNotices } from '@workspace-ui/notices/request-notices';
import type { InteractionProps } from './interaction-props';
import { SingleInteraction } from './single-interaction';
import { StepsInteraction } from './steps-interaction';

/** The card in which the user answers a question of the bot. */
export function HalvetBotInteraction(props: InteractionProps) {
  const { request, requestKey, index, locale, errorFallback } = props;
  useTranslationRevision();
  // A steps request takes `requestKey` as its React key, so a new one discards the answers
  // collected so far. `SingleInteraction` builds such a key itself.
  return (
    <ErrorBoundary
      message={translate('halvet_bot_render_errors_interaction', '交互表单显示失败')}
      fallback={errorFallback}
      resetKeys={[requestKey, request.kind, index]}
    >
      <RequestNotices locale={locale}>
        {request.kind === 'steps' ? (
          <StepsInteraction key={requestKey} {...props} request={request} />
        ) : (
          <SingleInteraction {...props} request={request} />
        )}
      </RequestNotices>
    </ErrorBoundary>
  );
}
