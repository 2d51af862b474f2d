import { Button } from '@ui-base/controls/primitives/button';

interface InteractionFooterProps {
  labels: { previous: string; submit: string };
  disabled: boolean;
  submitting: boolean;
  submitDisabled: boolean;
  onPrevious?(): void;
}

export function InteractionFooter(props: InteractionFooterProps) {
  const { labels, disabled, submitting, submitDisabled, onPrevious } = props;
  return (
    <div className="kx-halvet-bot__interaction-footer">
      {onPrevious && (
        <Button disabled={disabled} onClick={onPrevious}>
          {labels.previous}
        </Button>
      )}
      {/* A loading button ignores clicks but keeps the focus, so a failed submission can be repeated by keyboard. */}
      <Button
        type="submit"
        variant="primary"
        loading={submitting}
        disabled={!submitting && (disabled || submitDisabled)}
      >
        {labels.submit}
      </Button>
    </div>
  );
}
