import { homedir } from 'node:os';
import { resolve } from 'node:path';
import { runProcess } from '@desktop-kit/system/child-process';
import { Inject, Injectable, type OnModuleDestroy, Optional } from '@nestjs/common';
import { DesktopRuntimeEnvironment } from './runtime-environment';
import { appleScript, powerShell, type SystemProgram } from './system-program';

export interface OpenDialogOptions {
  properties: ('openDirectory' | 'createDirectory')[];
  title: string;
}

export interface OpenDialogResult {
  canceled: boolean;
  filePaths: string[];
}

const CANCELED: OpenDialogResult = { canceled: true, filePaths: [] };

const CHOOSE_FOLDER = `on run argv
  tell me to activate
  try
    return POSIX path of (choose folder with prompt (item 1 of argv))
  on error number -128
    return ""
  end try
end run`;

// A hidden process's first window isn't shown, so that window serves as the dialog's invisible owner. The
// path is returned as base64, because the console's encoding can't represent every name.
const BROWSE_FOLDER = [
  'Add-Type -AssemblyName System.Windows.Forms',
  '$dialog = New-Object System.Windows.Forms.FolderBrowserDialog',
  '$dialog.Description = $env:KX_DIALOG_TITLE',
  '$owner = New-Object System.Windows.Forms.Form -Property @{ TopMost = $true; ShowInTaskbar = $false; Opacity = 0 }',
  '$owner.Show()',
  "if ($dialog.ShowDialog($owner) -eq 'OK') {",
  '[Convert]::ToBase64String([Text.Encoding]::UTF8.GetBytes($dialog.SelectedPath)) }',
].join('\n');

/** Lets the user choose a folder in a dialog of the system. */
@Injectable()
export class SystemDialogService implements OnModuleDestroy {
  #platform: NodeJS.Platform;
  #quit = new AbortController();

  constructor(@Optional() @Inject(DesktopRuntimeEnvironment) environment?: DesktopRuntimeEnvironment) {
    this.#platform = environment?.platform ?? process.platform;
  }

  async showOpenDialog({ title }: OpenDialogOptions): Promise<OpenDialogResult> {
    for (const { command, args, input, env } of folderDialogs(this.#platform, title)) {
      const run = await runProcess(command, args, { input, env, signal: this.#quit.signal });
      // zenity and kdialog signal a cancel by their exit status, the scripts by empty output.
      if (run.ended === 'aborted' || (run.code === 1 && this.#platform === 'linux')) return CANCELED;
      if (run.code !== 0) continue;
      const path = run.stdout.replace(/\r?\n$/, '');
      if (!path) return CANCELED;
      const text = this.#platform === 'win32' ? Buffer.from(path, 'base64').toString('utf8') : path;
      return { canceled: false, filePaths: [resolve(text)] };
    }
    throw new Error('No program of this desktop can show a folder dialog (zenity or kdialog)');
  }

  /** A dialog that is still open when the application quits would stay behind. */
  onModuleDestroy(): void {
    this.#quit.abort();
  }
}

function folderDialogs(platform: NodeJS.Platform, title: string): SystemProgram[] {
  if (platform === 'darwin') return [appleScript(CHOOSE_FOLDER, title)];
  if (platform === 'win32') return [powerShell(BROWSE_FOLDER, { KX_DIALOG_TITLE: title })];
  if (!process.env.DISPLAY && !process.env.WAYLAND_DISPLAY) return [];
  // zenity refuses to start with a Chinese title unless the locale is UTF-8 and installed.
  const zenity = utf8Environments().map((env) => ({
    command: 'zenity',
    args: ['--file-selection', '--directory', `--title=${title}`],
    env,
  }));
  const kdialog = { command: 'kdialog', args: [`--title=${title}`, '--getexistingdirectory', homedir()] };
  return process.env.XDG_CURRENT_DESKTOP?.includes('KDE') ? [kdialog, ...zenity] : [...zenity, kdialog];
}

/** The user's locale comes first, because it sets the dialog's language. */
function utf8Environments(): NodeJS.ProcessEnv[] {
  const { LC_ALL, LC_CTYPE, LANG } = process.env;
  const isUtf8 = /utf-?8/i.test(LC_ALL || LC_CTYPE || LANG || '');
  return [...(isUtf8 ? [process.env] : []), { ...process.env, LC_ALL: 'C.UTF-8' }];
}
