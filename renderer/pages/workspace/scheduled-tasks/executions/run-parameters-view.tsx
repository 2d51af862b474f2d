/*
 * Shows the facts of one compile run as a labelled list, mixing stored parameters with labels from
 * the execution label functions. When the run is flagged parametersUnavailable, the source, skill
 * and instruction facts show a dash with an explaining tooltip, while the remaining facts are
 * still taken from the run. Model, trigger and mode are left out entirely when they have no value.
 */
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import type { CompileRunDetails } from '../actions/run-details';
import { useTranslate } from '../frame/text-contexts';
import { Fact, FactList } from '../widgets/fact-list';
import { formatCompileTime } from '../widgets/format-compile-time';
import { SourceDirectoryTags } from '../widgets/source-directory-tags';
import { UriLink } from '../widgets/uri-link';
import { compileTriggerLabel, runModeLabel, runTriggerLabel } from './execution-labels';

interface RunParametersViewProps {
  run: CompileRunDetails;
  isDisabled: boolean;
  onOpenUri?(uri: string): void;
}

/** The parameters that a run was started with, which may differ from the task's present configuration. */
export function RunParametersView({ run, isDisabled, onOpenUri }: RunParametersViewProps) {
  const { t } = useTranslate();
  // The empty object stands in for missing metadata, so that trigger and mode become undefined and
  // their facts disappear.
  const { trigger, mode } = run.meta ?? {};
  // An undefined or empty URI gives a plain dash instead of a link.
  const link = (uri: string | undefined) =>
    uri ? <UriLink uri={uri} fillsLine isDisabled={isDisabled} onOpen={onOpenUri} /> : '-';
  // Falsy when the parameters are available, so each use can write missingMark || value. When set,
  // it takes precedence over whatever the run holds in those fields. This dash has a tooltip,
  // unlike the one for a parameter that is simply empty.
  const missingMark = run.parametersUnavailable && (
    <Tooltip
      content={t(
        'compile_historical_parameters_unavailable',
        {},
        '暂不提供此操作当次的源目录、Skill 和补充要求',
      )}
    >
      <span>-</span>
    </Tooltip>
  );

  return (
    <FactList>
      <Fact label={t('source_directory', {}, '源目录')} width="third">
        {missingMark || (
          <SourceDirectoryTags sources={run.sources} onOpenUri={isDisabled ? undefined : onOpenUri} />
        )}
      </Fact>
      <Fact label={t('target_directory', {}, '目标目录')} width="third">
        {link(run.toUri)}
      </Fact>
      <Fact label={t('compile_skill', {}, '编译 Skill')} width="third">
        {missingMark || link(run.skillUri)}
      </Fact>
      {run.modelName && <Fact label={t('compile_model_name', {}, '模型')}>{run.modelName}</Fact>}
      <Fact label={t('task_type', {}, '任务类型')}>{run.kindLabel ?? compileTriggerLabel(run.kind, t)}</Fact>
      {trigger && <Fact label={t('compile_run_trigger', {}, '触发方式')}>{runTriggerLabel(trigger, t)}</Fact>}
      {mode && <Fact label={t('compile_run_mode', {}, '执行模式')}>{runModeLabel(mode, t)}</Fact>}
      <Fact label={t('start_time', {}, '开始时间')}>{formatCompileTime(run.startedAt)}</Fact>
      <Fact label={t('end_time', {}, '结束时间')}>{formatCompileTime(run.finishedAt)}</Fact>
      <Fact label={t('compile_instruction', {}, '补充要求')} width="full">
        <div className="kx-execution__instruction">{missingMark || run.instruction || '-'}</div>
      </Fact>
    </FactList>
  );
}
