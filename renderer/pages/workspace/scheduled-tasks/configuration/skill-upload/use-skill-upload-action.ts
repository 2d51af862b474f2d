import { hashKey, useQueryClient } from '@tanstack/react-query';
import { userRootUri } from '@ui-base/resource-uri/halvet-uri';
import { AGENT_SKILLS_URI } from '@workspace-ui/compile/skill-upload';
import type { CompilePickerNode } from '@workspace-ui/server/compile-records';
import { useRef } from 'react';
import { useCompilationSource } from '../../frame/compilation-source-context';
import { useTranslate } from '../../frame/text-contexts';
import type { TaskManagementScope } from '../../model/task-management-scope';
import { CompileQueryKeys } from '../../queries/query-keys';
import { useLifetime } from '../access/use-lifetime';
import { withSelectionErrorText } from '../selection/selection-errors';
import { currentUserOf } from '../selection/user-root';

/** Uploads one file or the files of a folder, and returns the skill's `SKILL.md`. */
export type UploadSkill = (files: File | File[], directory?: string) => Promise<CompilePickerNode>;

interface UploadOptions {
  scope: TaskManagementScope;
  /** Identifies the configuration. Another one aborts a running upload. */
  ownerKey: string;
  canMutate: boolean;
  isCurrentWritable?(): boolean;
  version?: string;
}

const personalSkillsOf = (userId: string) => `${userRootUri(userId)}/skills`;

/** `upload` is absent unless the user may write and the data source can upload skills. */
export function useSkillUploadAction({
  scope,
  ownerKey,
  canMutate,
  isCurrentWritable,
  version,
}: UploadOptions) {
  const { source } = useCompilationSource();
  const { t } = useTranslate();
  const queries = useQueryClient();
  const directoriesKey = CompileQueryKeys.directories(scope, version);
  const lifetime = useLifetime(hashKey([directoriesKey, ownerKey, canMutate]));
  const isRunning = useRef(false);

  const upload: UploadSkill = async (files, directory = personalSkillsOf(currentUserOf(scope))) => {
    const signal = lifetime();
    const isStale = () => signal.aborted || isCurrentWritable?.() === false;
    const assertCurrent = () => {
      if (isStale()) throw new DOMException('Skill upload scope changed', 'AbortError');
    };
    if (isStale() || isRunning.current || !source.uploadSkill) {
      throw new Error(t('compile_skill_upload_unavailable', {}, '当前不可上传 Skill'));
    }
    isRunning.current = true;
    try {
      const skill = await source.uploadSkill(files, directory, signal);
      assertCurrent();
      await queries.invalidateQueries({ queryKey: directoriesKey });
      assertCurrent();
      return skill;
    } catch (error) {
      throw withSelectionErrorText(error, t);
    } finally {
      isRunning.current = false;
    }
  };

  return {
    upload: canMutate && source.uploadSkill ? upload : undefined,
    directories: scope.userId ? [personalSkillsOf(scope.userId), AGENT_SKILLS_URI] : [],
  };
}
