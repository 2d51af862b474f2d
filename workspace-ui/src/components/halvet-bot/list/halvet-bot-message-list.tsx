import { ErrorBoundary } from '@workspace-ui/components/error-boundary/error-boundary';
import { LazyComponent } from '@workspace-ui/monitoring/lazy-component';
import { useBotTexts } from '../texts/halvet-bot-texts';
import { useBotRenderErrorTexts } from '../texts/render-error-texts';
import { MessageListLoading } from './message-list-loading';
import type { BotMessageListProps } from './message-list-props';

const loadView = async () => ({ default: (await import('./message-list-view')).HalvetBotMessageListView });

/** The list region. Its code, which includes the markdown renderer, loads when it is first shown. */
export function HalvetBotMessageList(props: BotMessageListProps) {
  const texts = useBotTexts(props.labels);
  const errorTexts = useBotRenderErrorTexts();
  return (
    <ErrorBoundary message={errorTexts.list} monitoringRegion="message-list" resetKeys={[props.listKey]}>
      <LazyComponent
        load={loadView}
        contentProps={props}
        monitoringTarget="halvet_bot_message_list_load"
        fallback={<MessageListLoading label={texts.loading} />}
      />
    </ErrorBoundary>
  );
}
