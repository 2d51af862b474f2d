import { agentConnectTexts } from './agent-connect';
import { authTexts } from './auth';
import { commandConsoleTexts } from './command-console';
import { consoleActivationTexts } from './console-activation';
import { consoleCommandTexts } from './console-commands';
import { consoleCompileTexts } from './console-compile';
import { consoleConversationTexts } from './console-conversation';
import { consoleGuideTexts } from './console-guides';
import { consoleHitlTexts } from './console-hitl';
import { consoleLabelTexts } from './console-labels';
import { consoleMemoryTexts } from './console-memory';
import { consoleMessageTexts } from './console-messages';
import { consoleParameterTexts } from './console-parameters';
import { consoleTaskNoticeTexts } from './console-task-notice';
import { contextPickerTexts } from './context-picker';
import { directorySelectionTexts } from './directory-selection';
import { directoryTourTexts } from './directory-tour';
import { errorBoundaryTexts } from './error-boundary';
import { errorContentTexts } from './error-content';
import { experienceDashboardTexts } from './experience-dashboard';
import { feedbackTexts } from './feedback';
import { fileBrowserTexts } from './file-browser';
import { fileBrowserAclTexts } from './file-browser-acl';
import { fileBrowserSearchTexts } from './file-browser-search';
import { fileBrowserWikiRepairTexts } from './file-browser-wiki-repair';
import { fileBrowserWorkflowTexts } from './file-browser-workflow';
import { filePreviewTexts } from './file-preview';
import { fileTreeTexts } from './file-tree';
import { fileTreeInfoTexts } from './file-tree-info';
import { halvetBotPanelTexts } from './halvet-bot';
import { halvetBotInteractionTexts } from './halvet-bot-interaction';
import { moreExistsTexts } from './more-exists';
import { primitivesTexts } from './primitives';
import { requestErrorTexts } from './request-error';
import { scopeCascadeTexts } from './scope-cascade';
import { scopeSwitcherTexts } from './scope-switcher';
import { taskStatusTexts } from './task-status';
import { wikiDashboardTexts } from './wiki-dashboard';

/** All English texts, with one file per family of keys. Using a key that isn't here is a compile error. */
export const englishTexts = {
  ...requestErrorTexts,
  ...agentConnectTexts,
  ...commandConsoleTexts,
  ...consoleMessageTexts,
  ...consoleActivationTexts,
  ...consoleCommandTexts,
  ...consoleParameterTexts,
  ...consoleCompileTexts,
  ...consoleConversationTexts,
  ...consoleGuideTexts,
  ...consoleLabelTexts,
  ...consoleMemoryTexts,
  ...consoleTaskNoticeTexts,
  ...contextPickerTexts,
  ...wikiDashboardTexts,
  ...experienceDashboardTexts,
  ...fileBrowserAclTexts,
  ...fileBrowserWikiRepairTexts,
  ...consoleHitlTexts,
  ...halvetBotPanelTexts,
  ...halvetBotInteractionTexts,
  ...errorBoundaryTexts,
  ...errorContentTexts,
  ...feedbackTexts,
  ...filePreviewTexts,
  ...fileBrowserWorkflowTexts,
  ...fileBrowserSearchTexts,
  ...fileBrowserTexts,
  ...fileTreeInfoTexts,
  ...fileTreeTexts,
  ...moreExistsTexts,
  ...primitivesTexts,
  ...scopeSwitcherTexts,
  ...authTexts,
  ...directoryTourTexts,
  ...directorySelectionTexts,
  ...scopeCascadeTexts,
  ...taskStatusTexts,
};

export type EnglishKey = keyof typeof englishTexts;
