import {
  createGantrelConfig,
  createGoskConfig,
  jorvekConfig,
  LOG_RETENTION_DAYS,
  MAX_LOG_FILE_SIZE_BYTES,
  resolveGantrelBid,
} from '@config/observability.config';
import { type DesktopPlugin, defineDesktopPlugins } from '@desktop-kit/config';
import { fileLog } from '@desktop-kit/plugins/file-log';
import { gantrel, gantrelLogTransport } from '@desktop-kit/plugins/gantrel';
import { gosk } from '@desktop-kit/plugins/gosk';
import { jorvekUpdater } from '@desktop-kit/plugins/jorvek-updater';

/** Returns the desktop-kit plug-ins in start order. */
export function plugins(): DesktopPlugin[] {
  const bid = resolveGantrelBid();
  return defineDesktopPlugins([
    fileLog({
      maxFileSize: MAX_LOG_FILE_SIZE_BYTES,
      retentionDays: LOG_RETENTION_DAYS,
      redactKeys: ['authorization', 'cookie', 'password', 'token'],
      transports: bid ? [gantrelLogTransport({ level: 'error' })] : [],
    }),
    gantrel(createGantrelConfig(bid)),
    gosk(createGoskConfig()),
    jorvekUpdater(jorvekConfig),
  ]);
}
