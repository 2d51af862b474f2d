import { classNames } from '@ui-base/text/class-names';
import { alignStyle } from '../render/element-props';
import { useMarkdownRenderContext } from '../render-context';
import type { ContainerSlotProps, SlotProps } from '../slot-types';

export function Paragraph({
  className,
  forceBrInterSpacing,
  parents: _parents,
  raw,
  ...div
}: SlotProps['Paragraph']) {
  const { prefix } = useMarkdownRenderContext();
  const loose = forceBrInterSpacing && `${prefix}__paragraph--loose`;
  return (
    <div
      id={idOf(raw)}
      style={alignStyle(raw)}
      {...div}
      className={classNames(`${prefix}__paragraph`, loose, className)}
    />
  );
}

export function Header({ className, children, node }: ContainerSlotProps) {
  const { prefix } = useMarkdownRenderContext();
  const Tag = (node?.tagName ?? 'h1') as 'h1';
  return (
    <Tag id={idOf(node)} style={alignStyle(node)} className={classNames(`${prefix}__heading`, className)}>
      {children}
    </Tag>
  );
}

export function List({ className, children, node }: ContainerSlotProps) {
  const { prefix } = useMarkdownRenderContext();
  const Tag = node?.tagName === 'ol' ? 'ol' : 'ul';
  const start = node?.properties.start;
  return (
    <Tag
      start={typeof start === 'number' ? start : undefined}
      className={classNames(`${prefix}__list`, className)}
    >
      {children}
    </Tag>
  );
}

export function Blockquote({ className, children }: ContainerSlotProps) {
  const { prefix } = useMarkdownRenderContext();
  return <blockquote className={classNames(`${prefix}__blockquote`, className)}>{children}</blockquote>;
}

export function Emphasis({ className, children }: ContainerSlotProps) {
  const { prefix } = useMarkdownRenderContext();
  return <em className={classNames(`${prefix}__emphasis`, className)}>{children}</em>;
}

export function Strong({ className, children }: ContainerSlotProps) {
  const { prefix } = useMarkdownRenderContext();
  return <strong className={classNames(`${prefix}__strong`, className)}>{children}</strong>;
}

export function BreakLine({ className, style }: SlotProps['BreakLine']) {
  const { prefix } = useMarkdownRenderContext();
  return <br className={classNames(`${prefix}__break`, className)} style={style} />;
}

export function Indicator({ className }: SlotProps['Indicator']) {
  const { prefix } = useMarkdownRenderContext();
  return (
    <span className={classNames(`${prefix}__indicator-shell`, className)} aria-hidden="true">
      <span className={`${prefix}__indicator`} />
    </span>
  );
}

function idOf(node: ContainerSlotProps['node']): string | undefined {
  return node?.properties.id?.toString();
}
