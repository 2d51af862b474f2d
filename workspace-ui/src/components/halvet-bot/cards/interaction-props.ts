import type { UiLocale } from '@ui-base/language/ui-language';
import type { InteractionTexts } from '@workspace-ui/components/context-picker/compile/interaction-texts';
import type { ErrorFallback } from '@workspace-ui/components/error-boundary/error-boundary-core';
import type { LocaleCopyOverrides } from '@workspace-ui/i18n/locale-copy';
import type { ReactNode } from 'react';
import type { InteractionFields } from './form/interaction-fields';
import type { InteractionAnswer, InteractionRequest } from './interaction-request';

/** One question to the user, and what to do with the answer. */
export interface InteractionProps {
  request: InteractionRequest;
  /** A new key mounts a fresh card. */
  requestKey?: string;
  index?: number;
  total?: number;
  locale?: UiLocale;
  labels?: LocaleCopyOverrides<InteractionTexts>;
  disabled?: boolean;
  submitting?: boolean;
  error?: ReactNode;
  fields?: InteractionFields;
  className?: string;
  errorFallback?: ErrorFallback;
  /** Called with each edit of a question's answer, which may be incomplete. */
  onChange?(answer: InteractionAnswer): void;
  /**
   * May return a promise. If that rejects, the card stays open and shows the error. The signal aborts when the user
   * stops the submission, or when the card is gone.
   */
  onSubmit?(answer: InteractionAnswer, options: { signal: AbortSignal }): unknown;
  /** Not called during a submission, which the same button stops. */
  onCancel?(): void;
  onPrevious?(): void;
}

/** The props that `Interaction` passes to the card that it chose. */
export interface CardProps<Request extends InteractionRequest>
  extends Pick<
    InteractionProps,
    'disabled' | 'submitting' | 'error' | 'fields' | 'onChange' | 'onSubmit' | 'onCancel' | 'onPrevious'
  > {
  request: Request;
  labels: InteractionTexts;
}
