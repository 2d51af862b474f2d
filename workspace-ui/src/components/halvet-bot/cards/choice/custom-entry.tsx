import type { InteractionTexts } from '@workspace-ui/components/context-picker/compile/interaction-texts';
import { EditGlyph } from '@workspace-ui/icons/interface-icons';
import type { CustomChoiceConfig } from '../interaction-request';

/** The props of both forms of the "other" entry. */
export interface CustomEntryProps {
  selected: boolean;
  value: string;
  config: CustomChoiceConfig;
  labels: InteractionTexts;
  disabled: boolean;
  onChoose(value: string): void;
}

/** Takes the place of an option's number. */
export function EditBadge() {
  return (
    <span className="kx-halvet-bot__interaction-index" aria-hidden="true">
      <EditGlyph className="kx-halvet-bot__interaction-edit" width={12} height={12} />
    </span>
  );
}
