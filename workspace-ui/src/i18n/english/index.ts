import { consoleLabelTexts } from './console-labels';
import { consoleMemoryTexts } from './console-memory';
import { consoleTaskNoticeTexts } from './console-task-notice';
import { errorBoundaryTexts } from './error-boundary';
import { errorContentTexts } from './error-content';
import { feedbackTexts } from './feedback';
import { primitivesTexts } from './primitives';
import { scopeSwitcherTexts } from './scope-switcher';
import { taskStatusTexts } from './task-status';

/** Every English text, one file a family of keys. A key that isn't here doesn't compile where it is used. */
export const englishTexts = {
  ...consoleLabelTexts,
  ...consoleMemoryTexts,
  ...consoleTaskNoticeTexts,
  ...errorBoundaryTexts,
  ...errorContentTexts,
  ...feedbackTexts,
  ...primitivesTexts,
  ...scopeSwitcherTexts,
  ...taskStatusTexts,
};

export type EnglishKey = keyof typeof englishTexts;
