import './error-notification.css';
import { useTranslationRevision, useUiLocale } from '@ui-base/language/locale-context';
import type { UiLocale } from '@ui-base/language/ui-language';
import type { NoticeData } from '@workspace-ui/context/notice-data';
import {
  RequestNoticesContext,
  type RequestNoticesRegion,
} from '@workspace-ui/context/request-notices-context';
import { type ReactNode, useContext, useEffect, useEffectEvent, useId, useMemo, useState } from 'react';
import { CopyErrorDetailsButton } from './copy-error-details-button';
import { extractErrorIds } from './error-ids';
import { ErrorNoticeStack } from './error-notice-stack';
import { feedbackLabels } from './feedback-labels';

export interface ErrorNotificationProps {
  title: ReactNode;
  /** The error message. */
  children?: ReactNode;
  /** A dismissed notice stays hidden until this changes. */
  identity?: unknown;
  /** Extra buttons beside the copy button. */
  actions?: ReactNode;
  error: unknown;
  /** Marks the notice of a failed request, which takes priority over others. */
  fromRequest?: boolean;
  onDismiss?(): void;
  locale?: UiLocale;
}

const NEVER = Symbol('never dismissed');

/** Shows an error in the nearest notice region, unless it has already been reported. */
export function ErrorNotification({
  title,
  children,
  identity = children,
  actions,
  error,
  fromRequest = false,
  onDismiss,
  locale: givenLocale,
}: ErrorNotificationProps) {
  const region = useContext(RequestNoticesContext);
  const locale = useUiLocale(givenLocale);
  const [dismissed, setDismissed] = useState<unknown>(NEVER);
  const notice = useErrorNotice({ title, children, identity, actions, error });

  const wasReported = !fromRequest && region?.errors.wasReported(error);
  const isShown = !wasReported && dismissed !== identity && region?.active !== false;
  const isTakenIn = region?.locale === locale;
  const dismiss = () => {
    setDismissed(identity);
    onDismiss?.();
  };
  useRegisteredNotice(isShown && isTakenIn ? region : undefined, notice, dismiss);
  if (!isShown || isTakenIn) return null;
  return <ErrorNoticeStack notices={[notice]} onRemove={dismiss} />;
}

/** Memoises the notice by its content, so that a re-render doesn't restart its countdown. */
function useErrorNotice({ title, children, identity, actions, error }: ErrorNotificationProps): NoticeData {
  const id = useId();
  const revision = useTranslationRevision();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the labels change with the revision
  return useMemo(() => {
    const labels = feedbackLabels();
    const text = typeof children === 'string' ? children : '';
    const { requestId, logId } = extractErrorIds(error, text);
    const ids = [
      [labels.requestId, requestId],
      ['Log ID', logId],
    ].filter(([, value]) => value && !text.includes(value));
    return {
      id,
      type: 'error',
      title,
      content: (
        <>
          <div className="kx-error-notification__body">{children ?? labels.unavailable}</div>
          {ids.map(([label, value]) => (
            <div key={label} className="kx-error-notification__meta">
              {label}: {value}
            </div>
          ))}
        </>
      ),
      btn: (
        <>
          <CopyErrorDetailsButton error={error} identity={identity} />
          {actions}
        </>
      ),
    };
  }, [id, revision, title, children, identity, actions, error]);
}

function useRegisteredNotice(
  region: RequestNoticesRegion | undefined,
  notice: NoticeData,
  onDismiss: () => void,
): void {
  const { registerNotice, unregisterNotice } = region ?? {};
  const { id } = notice;
  const dismiss = useEffectEvent(onDismiss);
  useEffect(() => registerNotice?.({ id, notice, onDismiss: () => dismiss() }), [registerNotice, id, notice]);
  // A separate effect, so that an updated notice retains its position.
  useEffect(() => () => unregisterNotice?.(id), [unregisterNotice, id]);
}
