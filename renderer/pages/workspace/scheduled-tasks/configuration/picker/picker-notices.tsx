/*
 * Renders the picker's messages about source access: a policy that failed to load, chosen sources
 * that the policy doesn't permit, and sources that were dropped because they are gone. It holds no
 * state. The lists come from the picker's selection, and a remove button goes back through that
 * selection's `toggle`, which leads to a new render with a shorter list. A separate hint explains
 * which directories can be chosen and may link to the policy.
 */
import { OpenLinkIcon } from '@renderer/components/icons/line-icons';
import { Alert, Button } from 'antd';
import { useTranslate } from '../../frame/text-contexts';
import { RetryButton } from '../../widgets/retry-button';
import type { SourceAccess } from '../directories/compile-directory-tree';
import type { PickerSelection } from './use-picker-selection';

/** Lists the chosen sources that are restricted or were removed. */
export function PickerNotices({ selection, isLocked }: { selection: PickerSelection; isLocked: boolean }) {
  const { t } = useTranslate();
  // `access` is undefined outside the sources mode. Restriction is judged through the same object,
  // so neither the policy alert nor the restricted list can appear in another mode. A source that
  // is unticked here doesn't move to `removed`, which takes only sources that the tree reports
  // missing.
  const { access, restricted, removed, toggle } = selection;
  return (
    <>
      {access?.policyError && (
        <Alert
          type="warning"
          showIcon
          title={t('compile_source_policy_load_failed', {}, '读取用户目录策略失败')}
          action={<RetryButton isBusy={access.isRetryingPolicy} onRetry={access.retryPolicy} />}
        />
      )}
      {restricted.length > 0 && (
        <Alert
          type="warning"
          title={
            <>
              {t(
                'compile_sources_policy_restricted',
                {},
                '以下已选源目录超出当前策略允许范围，请移除后保存：',
              )}
              <ul className="kx-compile-picker__paths">
                {restricted.map((item) => (
                  <li key={item.canonicalPath}>
                    <code>{item.path}</code>
                    <Button type="link" size="small" disabled={isLocked} onClick={() => toggle(item, false)}>
                      {t('remove', {}, '移除')}
                    </Button>
                  </li>
                ))}
              </ul>
            </>
          }
        />
      )}
      {removed.length > 0 && (
        <Alert
          type="info"
          title={
            <>
              {t('compile_sources_unavailable_removed', {}, '以下源目录已被删除或移动，已自动取消选择：')}
              <ul className="kx-compile-picker__paths">
                {removed.map((item) => (
                  <li key={item.canonicalPath}>
                    <code>{item.path}</code>
                  </li>
                ))}
              </ul>
            </>
          }
        />
      )}
    </>
  );
}

/**
 * Without `href` the hint stays plain text. The link opens a new tab, so the picker keeps its
 * unconfirmed selection while the policy is edited.
 */
export function PolicyHint({ access, href }: { access: SourceAccess; href: string | undefined }) {
  const { t } = useTranslate();
  return (
    <p className="kx-compile-picker__line">
      {t(
        'team_compile_source_policy_hint',
        {},
        '仅可选择您在 GLOBAL_POLICY.md 中允许开放的目录用于团队经验编译',
      )}
      {href && (
        <Button
          type="link"
          size="small"
          href={href}
          target="_blank"
          rel="noopener noreferrer"
          icon={<OpenLinkIcon size={14} />}
          iconPlacement="end"
          onClick={access.onOpenPolicyEditor}
        >
          {t('team_compile_edit_source_policy', {}, '修改开放范围')}
        </Button>
      )}
    </p>
  );
}
