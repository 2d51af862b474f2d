import { memoryCommitTexts } from '@workspace-ui/components/task-notices/memory-commit-texts';
import { taskNoticeTexts } from '@workspace-ui/components/task-notices/task-notice-texts';
import { consoleLabels } from '@workspace-ui/i18n/console-labels';
import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { commandGuides } from './command-guides';
import { commandMessages } from './command-messages';
import { commandGroupLabels, commandSummaries } from './command-summaries';
import { compileArgsHelp } from './compile-args-help';
import { compileQuickInputTexts } from './compile-quick-input-texts';
import { parameterTexts } from './parameter-texts';
import { resultTexts } from './result-texts';

/** All texts of the console in the current language. */
export const consoleTexts = memoCopy(() => ({
  labels: consoleLabels(),
  ...resultTexts(),
  memoryCommit: memoryCommitTexts(),
  taskNotice: taskNoticeTexts(),
  compileQuickInputs: compileQuickInputTexts(),
  commands: commandSummaries(),
  commandGuides: commandGuides(),
  compileArgsHelp: compileArgsHelp(),
  parameters: parameterTexts(),
  commandGroups: commandGroupLabels(),
  messages: commandMessages(),
}));
