/*
 * A small search box controlled by its parent: it shows the given value and reports each edit,
 * including a clear, as a plain string. It neither delays nor trims the input, so a caller that
 * wants either must do it in onChange.
 */
import { SearchIcon } from '@renderer/components/icons/line-icons';
import { Input } from 'antd';
import { useTranslate } from '../frame/text-contexts';

interface CompileTaskSearchFieldProps {
  value: string;
  disabled?: boolean;
  onChange(value: string): void;
}

export function CompileTaskSearchField({ value, disabled, onChange }: CompileTaskSearchFieldProps) {
  const { t } = useTranslate();
  return (
    <Input
      size="small"
      allowClear
      prefix={<SearchIcon size={14} />}
      aria-label={t('search_compile_tasks', {}, '搜索编译任务')}
      placeholder={t('scope_selector_search_placeholder_with_ellipsis', {}, '搜索...')}
      value={value}
      disabled={disabled}
      onChange={(event) => onChange(event.target.value)}
    />
  );
}
