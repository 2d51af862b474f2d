/*
 * Renders one failure at any of four sizes. The outer component settles the defaults, merges the
 * labels and builds the toggle and the actions, then hands these parts to the layout for the size.
 * The details panel comes after the layout, whichever it is. Its open state is kept here, because
 * the toggle sits inside the layout and the panel outside it.
 */
import './error-content.css';
import { useTranslationRevision } from '@ui-base/language/locale-context';
import { classNames } from '@ui-base/text/class-names';
import { mergeLocaleCopy } from '@workspace-ui/i18n/locale-copy';
import { useState } from 'react';
import { errorContentLabels } from './error-content-labels';
import type { ErrorContentProps, ErrorParts } from './error-content-props';
import { DetailsPanel, DetailsToggle } from './error-details';
import { Illustration, isIllustrationName } from './illustrations';
import { InlineCardError, InlineError } from './inline-errors';

/** Shows a view's failure with its reason and actions. */
export function ErrorContent(props: ErrorContentProps) {
  const { title, description, size = 'default', role = 'alert', className, style, ref } = props;
  const isInline = size === 'inline' || size === 'inline-card';
  // Leaving the illustration out gives `load-failed` at the block sizes only: `compact` gets that
  // drawing, while `inline` passes undefined on. Null stays null and means no drawing.
  const illustration = props.illustration === undefined && !isInline ? 'load-failed' : props.illustration;
  // Text made up of blanks counts as no details. Other text keeps its own whitespace, so it is
  // shown and copied just as it was given.
  const details = props.details?.trim() ? props.details : undefined;
  const [isOpen, setOpen] = useState(false);
  useTranslationRevision();
  const labels = mergeLocaleCopy(errorContentLabels(), props.labels);

  const parts: ErrorParts = {
    title,
    description,
    illustration,
    toggle: details && <DetailsToggle labels={labels} isOpen={isOpen} onToggle={() => setOpen(!isOpen)} />,
    actions: props.actions && (
      <div
        className={classNames(
          isInline ? `kx-error-content__${size}-actions` : 'kx-error-content__actions',
          props.actionsClassName,
        )}
        style={props.actionsStyle}
      >
        {props.actions}
      </div>
    ),
  };
  // The two block sizes share a layout and differ only in the class on the outer element.
  const Layout = {
    inline: InlineError,
    'inline-card': InlineCardError,
    default: BlockError,
    compact: BlockError,
  }[size];

  return (
    <div
      ref={ref}
      role={role}
      className={classNames('kx-error-content', `kx-error-content--${size}`, className)}
      style={style}
      data-illustration={!isInline && isIllustrationName(illustration) ? illustration : undefined}
    >
      <Layout {...parts} />
      {details && isOpen && <DetailsPanel labels={labels} details={details} />}
    </div>
  );
}

/**
 * A known name is drawn from the built-in set. Another value that isn't empty is rendered as it
 * stands, so a string that names no drawing appears as text.
 */
function BlockError({ title, description, illustration, toggle, actions }: ErrorParts) {
  return (
    <>
      {isIllustrationName(illustration) ? (
        <div className="kx-error-content__art">
          <Illustration name={illustration} />
        </div>
      ) : (
        illustration && <div className="kx-error-content__custom-art">{illustration}</div>
      )}
      <div className="kx-error-content__text">
        <p className="kx-error-content__title">{title}</p>
        {description && <p className="kx-error-content__description">{description}</p>}
      </div>
      {(actions || toggle) && (
        <div className="kx-error-content__footer">
          {actions}
          {toggle}
        </div>
      )}
    </>
  );
}
