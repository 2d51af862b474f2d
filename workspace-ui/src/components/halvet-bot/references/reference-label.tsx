/*
 * Draws the icon of a reference and its URI as a path shortened in the middle, for use in a
 * reference tag.
 */
import './reference-tags.css';
import { MiddleEllipsisPath } from '@workspace-ui/components/middle-ellipsis-path/middle-ellipsis-path';
import { FileTypeIcon } from '@workspace-ui/icons/file-type-icon';
import { UiIcon } from '@workspace-ui/icons/ui-icon';
import type { BotReference } from '../model/bot-message';

export function ReferenceIcon({ reference }: { reference: BotReference }) {
  if (reference.type === 'directory') return <UiIcon name="contextFolder" width={14} height={14} />;
  // A reference without a name passes its URI to choose the icon. An empty name doesn't fall back,
  // as only null and undefined do.
  return FileTypeIcon(reference.name ?? reference.uri, { size: 14 });
}

export function ReferencePath({ reference }: { reference: BotReference }) {
  return <MiddleEllipsisPath className="kx-halvet-bot__reference-path" value={reference.uri} />;
}
