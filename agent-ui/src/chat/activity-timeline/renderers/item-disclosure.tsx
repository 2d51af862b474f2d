/*
 * Joins an item's context to the shared disclosure: id, status and open state come from `context`,
 * while the calling renderer supplies icon, title and details.
 */
import type { ReactNode } from 'react';
import type { ActivityRendererContext } from '../activity-renderer';
import { ActivityToolDisclosure } from '../activity-tool-disclosure';
import { useActivityLook } from '../use-activity-look';

interface ItemDisclosureProps {
  context: ActivityRendererContext;
  icon: ReactNode;
  title: ReactNode;
  /**
   * Given without the prefix, which `classes` adds below.
   */
  detailClass?: string;
  children: ReactNode;
}

/** The row of a built-in renderer, with the item's own title if it has one. */
export function ItemDisclosure({
  context,
  icon,
  title,
  detailClass = 'toolDetails',
  children,
}: ItemDisclosureProps) {
  const { classes } = useActivityLook();
  // A `titleOverride` of null or undefined falls back to the renderer's `title`.
  const { item } = context;
  return (
    <ActivityToolDisclosure
      id={item.id}
      status={item.status}
      icon={icon}
      title={item.titleOverride ?? title}
      detail={<div className={classes(detailClass)}>{children}</div>}
      expanded={context.expanded}
      onExpandedChange={context.setExpanded}
    />
  );
}
