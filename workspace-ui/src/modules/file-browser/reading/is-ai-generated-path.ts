import { isExampleSkillUri } from '@ui-base/resource-uri/tree-uri';
import { isGeneratedMemory, isSummaryFile } from '@workspace-ui/server/path-rules';

/** Whether a model wrote the file: compile output, a directory's summary or a memory. */
export function isAiGeneratedPath(uri: string, isCompileOutput: boolean): boolean {
  if (isExampleSkillUri(uri)) return false;
  return isCompileOutput || isSummaryFile(uri) || isGeneratedMemory(uri);
}
