import { runProcess } from '@desktop-kit/system/child-process';
import { Inject, Injectable, Optional } from '@nestjs/common';
import { DesktopRuntimeEnvironment } from './runtime-environment';
import { appleScript, powerShell, type SystemProgram, sessionBusCall } from './system-program';

export interface SystemNotification {
  title: string;
  body: string;
}

const TIMEOUT_MS = 10_000;

const DISPLAY_NOTIFICATION = `on run argv
  display notification (item 2 of argv) with title (item 1 of argv)
end run`;

// A notification needs a registered sender, which an unpackaged application lacks, so use PowerShell's.
const SHOW_TOAST = [
  '[Windows.UI.Notifications.ToastNotificationManager, Windows.UI.Notifications, ContentType = WindowsRuntime] | Out-Null',
  '[Windows.Data.Xml.Dom.XmlDocument, Windows.Data.Xml.Dom.XmlDocument, ContentType = WindowsRuntime] | Out-Null',
  '$title = [Security.SecurityElement]::Escape($env:KX_NOTICE_TITLE)',
  '$body = [Security.SecurityElement]::Escape($env:KX_NOTICE_BODY)',
  '$xml = New-Object Windows.Data.Xml.Dom.XmlDocument',
  "$xml.LoadXml('<toast><visual><binding template=''ToastGeneric''><text>' + $title +",
  "'</text><text>' + $body + '</text></binding></visual></toast>')",
  '$toast = New-Object Windows.UI.Notifications.ToastNotification $xml',
  "$sender = '{1AC14E77-02E7-4E5D-B744-2EB1AE5198B7}\\WindowsPowerShell\\v1.0\\powershell.exe'",
  '[Windows.UI.Notifications.ToastNotificationManager]::CreateToastNotifier($sender).Show($toast)',
].join('\n');

@Injectable()
export class SystemNotificationService {
  #platform: NodeJS.Platform;
  #name: string;

  constructor(@Optional() @Inject(DesktopRuntimeEnvironment) environment?: DesktopRuntimeEnvironment) {
    this.#platform = environment?.platform ?? process.platform;
    this.#name = environment?.name ?? '';
  }

  /** Fire and forget: a notification that the system refuses is dropped. */
  show(notification: SystemNotification): void {
    this.#show(notification).catch(() => {});
  }

  async #show(notification: SystemNotification): Promise<void> {
    for (const { command, args, input, env } of notifiers(this.#platform, this.#name, notification)) {
      const run = await runProcess(command, args, { input, env, timeoutMs: TIMEOUT_MS });
      if (run.code === 0) return;
    }
  }
}

function notifiers(
  platform: NodeJS.Platform,
  sender: string,
  { title, body }: SystemNotification,
): SystemProgram[] {
  if (platform === 'darwin') return [appleScript(DISPLAY_NOTIFICATION, title, body)];
  if (platform === 'win32') {
    return [powerShell(SHOW_TOAST, { KX_NOTICE_TITLE: title, KX_NOTICE_BODY: body })];
  }
  // Linux desktops read the body as markup.
  const text = body.replace(/&/g, '&amp;').replace(/</g, '&lt;').replace(/>/g, '&gt;');
  return [
    { command: 'notify-send', args: [`--app-name=${sender}`, '--', title, text] },
    sessionBusCall(
      'org.freedesktop.Notifications',
      '/org/freedesktop/Notifications',
      'org.freedesktop.Notifications.Notify',
      ...[JSON.stringify(sender), '0', '""', JSON.stringify(title), JSON.stringify(text)],
      ...['[]', '{}', '-1'],
    ),
  ];
}
