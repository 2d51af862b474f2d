/*
 * Draws placeholder shapes in the arrangement of the loaded view: an optional header, the list,
 * and the detail with its identity and instructions. `tabId` picks the layout class, the row
 * widths and whether tags are drawn. The small components below only arrange `Shape` elements,
 * which take their size from a style sheet modifier, a class or an explicit width.
 */
import './agent-connect-skeleton.css';
import { classNames } from '@ui-base/text/class-names';
import type { AgentConnectTabId } from '../catalog/agent-connect-catalog';

export interface AgentConnectSkeletonProps {
  /** The real header is shown above the skeleton. */
  embedded: boolean;
  tabId: AgentConnectTabId;
}

/**
 * One number for each row, so the mainstream list has 16 rows and the custom list has 4. React
 * reads the plain numbers as pixels: 64 becomes 64px.
 */
const LABEL_WIDTHS = {
  mainstream: [64, 92, 68, 56, 84, 88, 52, 60, 78, 98, 76, 114, 70, 44, 58, 76],
  custom: [68, 58, 58, 62],
};
/**
 * Percentages let the lines follow the width of the code block. The values must differ from one
 * another, because each is also the React key of its line.
 */
const CODE_LINE_WIDTHS = ['92%', '86%', '34%'];

/** The outline of the guides in grey shapes. It shares the layout's classes, so nothing moves when they load. */
export function AgentConnectSkeleton({ embedded, tabId }: AgentConnectSkeletonProps) {
  // The shapes carry no text and are hidden from assistive technology. A label for the loading
  // state therefore has to stand outside this element, as in `AgentConnectStatusView`.
  return (
    <div className="kx-agent-connect__skeleton" aria-hidden="true">
      {!embedded && <Header />}
      <div
        className={classNames(
          'kx-agent-connect__layout',
          tabId === 'custom' && 'kx-agent-connect__layout--custom',
        )}
      >
        <List labelWidths={LABEL_WIDTHS[tabId]} />
        <div className="kx-agent-connect__detail">
          <Identity hasTags={tabId === 'mainstream'} />
          <Instructions />
        </div>
      </div>
    </div>
  );
}

/**
 * Left out when `embedded` is set, since a second header would then appear below the real one.
 */
const Header = () => (
  <div className="kx-agent-connect__header">
    <Shape kind="title" />
    <div className="kx-agent-connect__tabs kx-agent-connect__placeholder-tabs">
      <div className="kx-agent-connect__placeholder-tab kx-agent-connect__placeholder-tab--active">
        <Shape kind="tab-label" />
      </div>
      <div className="kx-agent-connect__placeholder-tab">
        <Shape kind="tab-label-secondary" />
      </div>
    </div>
  </div>
);

/**
 * Widths can repeat, as 58 does in the custom list, so they cannot serve as keys. The first row is
 * drawn as active, because the skeleton is not told which item is selected.
 */
const List = ({ labelWidths }: { labelWidths: number[] }) => (
  <div className="kx-agent-connect__list kx-agent-connect__placeholder-list">
    {labelWidths.map((width, row) => (
      <div
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows are constant
        key={row}
        className={classNames(
          'kx-agent-connect__placeholder-item',
          row === 0 && 'kx-agent-connect__placeholder-item--active',
        )}
      >
        <Shape className="kx-agent-connect__item-icon kx-agent-connect__placeholder-item-icon" />
        <Shape className="kx-agent-connect__placeholder-item-label" width={width} />
      </div>
    ))}
  </div>
);

/**
 * Uses the same identity, icon frame and summary classes as `AgentConnectDetail`. A change to
 * those classes there has to be made here too, or the content will shift on loading.
 */
const Identity = ({ hasTags }: { hasTags: boolean }) => (
  <div className="kx-agent-connect__identity">
    <span className="kx-agent-connect__detail-icon kx-agent-connect__detail-icon--frame kx-agent-connect__placeholder-icon-frame">
      <Shape className="kx-agent-connect__placeholder-icon-glyph" />
    </span>
    <div className="kx-agent-connect__summary kx-agent-connect__placeholder-summary">
      <Shape kind="heading" />
      <div className="kx-agent-connect__placeholder-description">
        <Shape kind="line" />
        <Shape kind="line-short" />
      </div>
      {hasTags && (
        <div className="kx-agent-connect__tags">
          <Shape kind="tag" />
          <Shape kind="tag-short" />
        </div>
      )}
    </div>
  </div>
);

/**
 * Follows the order of the real instructions: header, body, footer. The body is a fixed mix of
 * paragraphs around one code block, whichever guide will be shown later.
 */
const Instructions = () => (
  <div className="kx-agent-connect__instructions">
    <div className="kx-agent-connect__instructions-header">
      <Shape kind="instructions-title" />
      <Shape kind="copy-button" />
    </div>
    <div className="kx-agent-connect__body kx-agent-connect__placeholder-body">
      <Paragraph lines={['body-line', 'body-line-medium']} />
      <Paragraph lines={['body-line-long']} />
      <CodeBlock />
      <Paragraph lines={['body-line', 'body-line-long', 'body-line-short']} />
      <Paragraph lines={['body-line', 'body-line-medium']} />
    </div>
    <div className="kx-agent-connect__footer kx-agent-connect__placeholder-footer">
      <Shape kind="footer-line" />
    </div>
  </div>
);

/**
 * Keeps the header and the actions apart from the lines. Only the lines are given a width here;
 * the other shapes get theirs from their `kind`.
 */
const CodeBlock = () => (
  <div className="kx-agent-connect__code-block kx-agent-connect__placeholder-code-block">
    <div className="kx-agent-connect__code-header">
      <Shape kind="code-lang" />
      <div className="kx-agent-connect__code-actions">
        <Shape kind="code-action" />
        <Shape kind="code-action" />
      </div>
    </div>
    <div className="kx-agent-connect__placeholder-code-lines">
      {CODE_LINE_WIDTHS.map((width) => (
        <Shape key={width} kind="code-line" width={width} />
      ))}
    </div>
  </div>
);

/**
 * Each entry is both the size modifier and the React key, so a paragraph must not name the same
 * kind twice. Different paragraphs may: 'body-line' occurs in three of them, and keys need to be
 * unique only among siblings.
 */
const Paragraph = ({ lines }: { lines: string[] }) => (
  <div className="kx-agent-connect__placeholder-paragraph">
    {lines.map((kind) => (
      <Shape key={kind} kind={kind} />
    ))}
  </div>
);

interface ShapeProps {
  /** The modifier that gives the shape its size in the style sheet. */
  kind?: string;
  className?: string;
  /**
   * A number means pixels, and a string such as '92%' is used as it is. When it is undefined, no
   * inline width is set and the style sheet decides.
   */
  width?: number | string;
}

/**
 * `kind` and `className` can be used alone or together; an absent one adds no class.
 */
const Shape = ({ kind, className, width }: ShapeProps) => (
  <span
    className={classNames(
      'kx-agent-connect__placeholder',
      kind && `kx-agent-connect__placeholder--${kind}`,
      className,
    )}
    style={{ width }}
  />
);
