/*
 * Shows a custom activity item under its raw `type` as the title, with its payload and meta as
 * JSON and its events as buttons. A click on a button emits that event's type and payload through
 * the context, so the reaction is up to the listener.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { TerminalIcon } from '../../chat-icons';
import type { CustomActivityItem } from '../activity-item';
import { ActivityKeyValue, JsonBlock } from '../activity-parts';
import type { ActivityViewProps } from '../activity-renderer';
import { useActivityLook } from '../use-activity-look';
import { ItemDisclosure } from './item-disclosure';

export function GenericActivity({ item, context }: ActivityViewProps<CustomActivityItem>) {
  const { classes } = useActivityLook();
  const { events = [] } = item;
  // The test is against undefined, so a payload of null, 0 or false still gets its block. The
  // muted line appears when both fields are undefined.
  const fields = (['payload', 'meta'] as const).filter((name) => item[name] !== undefined);
  return (
    <ItemDisclosure context={context} icon={<TerminalIcon />} title={item.type}>
      {fields.map((name) => (
        <ActivityKeyValue key={name} label={name}>
          <JsonBlock value={item[name]} />
        </ActivityKeyValue>
      ))}
      {!fields.length && <p className={classes('mutedLine')}>No custom payload.</p>}
      {events.length > 0 && (
        <div className={classes('actionList')}>
          {events.map(({ id, type, label = type, payload, disabled }) => (
            <Button
              key={id ?? `${type} ${label}`}
              size="small"
              className={classes('button')}
              disabled={disabled}
              onClick={() => context.emit(type, payload)}
            >
              {label}
            </Button>
          ))}
        </div>
      )}
    </ItemDisclosure>
  );
}
