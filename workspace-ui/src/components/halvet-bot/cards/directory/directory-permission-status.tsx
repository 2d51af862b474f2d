/*
 * Shows the outcome of a directory permission check as one line of text. An error is announced as
 * an alert, and the other states as a polite status.
 */
import './directory.css';
import {
  type DirectoryPermission,
  directoryCheckMessage,
} from '@workspace-ui/components/context-picker/compile/directory-permission';
import type { InteractionTexts } from '@workspace-ui/components/context-picker/compile/interaction-texts';

interface DirectoryPermissionStatusProps {
  permission: DirectoryPermission;
  labels: InteractionTexts;
}

export function DirectoryPermissionStatus({ permission, labels }: DirectoryPermissionStatusProps) {
  // An error wins over `checking` and `info`, so a failed check isn't hidden by older results.
  if (permission.error) {
    return (
      <div role="alert" className="kx-form-field__error">
        {directoryCheckMessage(permission.error, labels)}
      </div>
    );
  }
  return (
    <div role="status" className="kx-halvet-bot__directory-status">
      {statusText(permission, labels)}
    </div>
  );
}

function statusText({ checking, info }: DirectoryPermission, labels: InteractionTexts): string {
  // The order matters: a running check hides any earlier `info`, and the hint appears only when
  // there is neither a check nor a result.
  if (checking) return labels.directoryPermissionChecking;
  if (!info) return labels.directoryPermissionHint;
  return info.canWrite ? labels.directoryPermissionWritable : labels.directoryNotWritable;
}
