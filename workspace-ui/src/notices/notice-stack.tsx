import './notice-stack.css';
import { syncColorVariables } from '@ui-base/controls/floating/color-variables';
import { useTranslationRevision } from '@ui-base/language/locale-context';
import { uiLocale } from '@ui-base/language/ui-language';
import type { NoticeData } from '@workspace-ui/context/notice-data';
import { type ReactNode, type Ref, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { AnimatedNotices } from './animated-notices';
import { Notice } from './notice';
import { noticeCorner } from './notice-corner';

type RenderNotice = (notice: NoticeData, footer?: ReactNode) => ReactNode;

/** The arguments of a custom `renderList`. */
interface NoticeListParts {
  notices: readonly NoticeData[];
  closeLabel: string;
  onRemove(id: string): void;
  renderNotice: RenderNotice;
  /** Renders a notice inside the wrapper that the default list animates. */
  renderAnimatedNotice: RenderNotice;
}

export interface NoticeStackProps {
  kind: string;
  notices: readonly NoticeData[];
  onRemove(id: string): void;
  labels: { close: string; region: string };
  /** The region to render into, or null while it isn't mounted. If omitted, the stack creates its own. */
  container?: HTMLElement | null;
  /** Receives the list element of the stack's own region, to sync the page's colours to it. */
  contentRef?: Ref<HTMLElement>;
  renderList?(parts: NoticeListParts): ReactNode;
}

/** Places the notices of one kind in a region of the page. */
export function NoticeStack(props: NoticeStackProps) {
  const { kind, notices, onRemove, labels, container, contentRef, renderList } = props;
  useTranslationRevision();
  const anchor = useRef<HTMLSpanElement>(null);
  const [region, setRegion] = useState<HTMLElement | null>(null);
  const block = `kx-${kind}-stack`;
  const isOwn = container === undefined;

  useLayoutEffect(() => {
    if (region && anchor.current) return syncColorVariables(anchor.current, region);
  }, [region]);

  const renderNotice: RenderNotice = (notice, footer) => (
    <Notice active {...{ kind, notice, footer, onRemove }} closeLabel={labels.close} />
  );
  const renderAnimatedNotice: RenderNotice = (notice, footer) => (
    <div className={`${block}__item`}>{renderNotice(notice, footer)}</div>
  );
  const list = renderList ? (
    renderList({ notices, closeLabel: labels.close, onRemove, renderNotice, renderAnimatedNotice })
  ) : (
    <AnimatedNotices {...{ kind, notices, onRemove }} closeLabel={labels.close} />
  );

  return (
    <>
      {!contentRef && <span ref={anchor} hidden />}
      {container &&
        createPortal(
          <div ref={setRegion} className={`${block}__contribution`}>
            {list}
          </div>,
          container,
        )}
      {isOwn &&
        createPortal(
          <section ref={setRegion} className={block} aria-label={labels.region} lang={uiLocale()}>
            <div
              ref={contentRef as Ref<HTMLDivElement>}
              className={`${block}__list`}
              aria-live="polite"
              aria-relevant="additions text"
            >
              {list}
            </div>
          </section>,
          noticeCorner(),
        )}
    </>
  );
}
