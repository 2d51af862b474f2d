/*
 * Renders a group of commands as one disclosure whose detail is a list of rows, one per command.
 * The open state of the group belongs to the parent and travels through `expanded` and
 * `onExpandedChange`, while a row keeps its own. A row mounts its shell block once it is opened,
 * and `maxOutputLines` passes unchanged down to that block.
 */
import { useState } from 'react';
import { ReadIcon } from '../../chat-icons';
import type { CommandItem, CommandRunGroup } from '../activity-item';
import { ActivityShellBlock } from '../activity-parts';
import { rollupActivityStatus } from '../activity-rollup';
import { commandGroupTitle, commandRunRowTitle } from '../activity-titles';
import { ActivitySummaryRow, ActivityToolDisclosure } from '../activity-tool-disclosure';
import { useActivityLook } from '../use-activity-look';

interface CommandRunGroupActivityProps {
  group: CommandRunGroup;
  expanded: boolean;
  maxOutputLines: number;
  onExpandedChange(expanded: boolean): void;
}

export function CommandRunGroupActivity({
  group,
  expanded,
  maxOutputLines,
  onExpandedChange,
}: CommandRunGroupActivityProps) {
  const { t, classes } = useActivityLook();
  // One status is derived for the whole group and used for both the disclosure and its title, so
  // the two cannot disagree.
  const status = rollupActivityStatus(group.items);
  const rows = group.items.map((item) => (
    <CommandRunItem key={item.id} item={item} maxOutputLines={maxOutputLines} />
  ));
  return (
    <ActivityToolDisclosure
      id={group.id}
      status={status}
      icon={<ReadIcon />}
      title={commandGroupTitle(group.items, status, t)}
      detail={<div className={classes('commandRunList')}>{rows}</div>}
      expanded={expanded}
      onExpandedChange={onExpandedChange}
    />
  );
}

function CommandRunItem({ item, maxOutputLines }: { item: CommandItem; maxOutputLines: number }) {
  const { t, classes } = useActivityLook();
  // Local to the row, so opening one command leaves its neighbours as they are. A row that is
  // unmounted starts closed again.
  const [expanded, setExpanded] = useState(false);
  // Ties the toggle to the block it opens: item `c1` gives `c1-details`. Item ids therefore have
  // to be unique on the page.
  const detailsId = `${item.id}-details`;
  return (
    <div className={classes('commandRunItem')} data-status={item.status}>
      <ActivitySummaryRow
        variant="command"
        title={commandRunRowTitle(item, expanded, t)}
        controls={detailsId}
        expanded={expanded}
        onToggle={() => setExpanded(!expanded)}
      />
      {expanded && (
        <div id={detailsId}>
          <ActivityShellBlock
            command={item.command}
            output={item.output}
            status={item.status}
            maxOutputLines={maxOutputLines}
          />
        </div>
      )}
    </div>
  );
}
