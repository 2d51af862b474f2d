import type { MentionRenderProps } from '@agent-ui/chat/sender/menus/menu-config';
import { clamp } from '@ui-base/numbers/clamp';
import type { BotTexts } from '../texts/halvet-bot-texts';
import { ReferenceResults } from './reference-results';
import type { ReferenceSource } from './reference-source';

interface MentionPickerProps {
  menu: MentionRenderProps;
  source: ReferenceSource;
  texts: BotTexts;
}

const GAP_AND_MARGIN = 12;
const MIN_ROOM_ABOVE = 96;
const MAX_HEIGHT = 368;

/** The picker that opens at an "@" in the text. */
export function MentionPicker({ menu, source, texts }: MentionPickerProps) {
  const { editor, query, command } = menu;
  const anchor = editor.view.coordsAtPos(Math.max(0, editor.state.selection.from - query.length - 1));
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the handler only keeps the focus in the editor
    <div
      role="presentation"
      className="kx-halvet-bot__reference-picker kx-halvet-bot__reference-picker--mention"
      style={{ maxHeight: availableHeight(anchor) }}
      onMouseDown={(event) => event.preventDefault()}
    >
      <ReferenceResults
        source={source}
        texts={texts}
        query={query}
        keyTarget={editor.view.dom}
        sideArrows
        onPick={(row) => command({ tagType: 'file', label: row.name, value: row.uri })}
      />
    </div>
  );
}

/** The Sender puts a menu above the caret if it fits there, so limiting the height also chooses the side. */
function availableHeight({ top, bottom }: { top: number; bottom: number }): number {
  const above = top - GAP_AND_MARGIN;
  const below = window.innerHeight - bottom - GAP_AND_MARGIN;
  return clamp(above >= Math.min(MIN_ROOM_ABOVE, below) ? above : below, 0, MAX_HEIGHT);
}
