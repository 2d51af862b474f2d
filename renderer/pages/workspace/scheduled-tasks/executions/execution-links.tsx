/*
 * Renders the link cell of one row in the execution history. rowAction decides whether an action
 * is offered, while row.terminate selects its wording. A click on the action starts nothing by
 * itself: it hands a confirmation to onRequestAction, and the receiver has to ask the user and
 * carry it out.
 */
import { useTranslate } from '../frame/text-contexts';
import type { Translate } from '../model/translate';
import { DisabledReason } from '../widgets/disabled-reason';
import { LinkButton } from '../widgets/link-button';
import type { TaskConfirmation } from '../widgets/task-confirmation';
import { type ExecutionHistoryRow, type HistoryPresentation, rowAction } from './execution-history-row';

interface ExecutionLinksProps {
  row: ExecutionHistoryRow;
  presentation: HistoryPresentation;
  isDisabled: boolean;
  onOpenExecution?(row: ExecutionHistoryRow): void;
  onRequestAction?(confirmation: TaskConfirmation): void;
}

/** The links of one run: its details, and terminating or repeating it. */
export function ExecutionLinks({
  row,
  presentation,
  isDisabled,
  onOpenExecution,
  onRequestAction,
}: ExecutionLinksProps) {
  const { t } = useTranslate();
  const offered = rowAction(row);
  // The spread order lets presentation.retryConfirmation replace single rerun texts, with the
  // defaults filling the rest. The terminate texts take no overrides.
  const question = row.terminate
    ? terminateQuestion(t)
    : { ...rerunQuestion(t), ...presentation.retryConfirmation };

  // A detailLabel of false suppresses the link, whereas a missing label only selects the default
  // text.
  const detailsLink = onOpenExecution && row.detailLabel !== false && (
    <LinkButton key="details" disabled={isDisabled} onClick={() => onOpenExecution(row)}>
      {row.detailLabel ?? t('details', {}, '详情')}
    </LinkButton>
  );
  // Both links carry a key because they are rendered as an array whose order depends on
  // detailsAfterActions. In the confirmation, the texts of the question win over fields of the
  // same name in the offered action.
  const actionLink = offered && (
    <DisabledReason key="action" reason={offered.action.disabledReason}>
      <LinkButton
        disabled={isDisabled || offered.action.isDisabled}
        onClick={() => onRequestAction?.({ ...offered, ...question, visible: true })}
      >
        {row.terminate ? t('terminate', {}, '终止') : t('compile_execution_rerun', {}, '重新执行')}
      </LinkButton>
    </DisabledReason>
  );

  if (!detailsLink && !actionLink) return '-';
  return (
    <div className="kx-execution-history__links">
      {presentation.detailsAfterActions ? [actionLink, detailsLink] : [detailsLink, actionLink]}
    </div>
  );
}

const terminateQuestion = (t: Translate) => ({
  title: t('terminate_compile_execution', {}, '终止本次执行'),
  description: t('terminate_compile_execution_confirm', {}, '确认终止本次执行？'),
  okText: t('terminate_compile_execution_ok', {}, '确定终止'),
  isDanger: true,
});

const rerunQuestion = (t: Translate) => ({
  title: t('compile_execution_rerun_title', {}, '重新执行编译？'),
  description: t('compile_execution_rerun_confirm', {}, '将使用当前保存的任务配置发起一次新执行。'),
  okText: t('compile_execution_rerun', {}, '重新执行'),
});
