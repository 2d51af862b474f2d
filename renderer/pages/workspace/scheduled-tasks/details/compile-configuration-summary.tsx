import { useTranslate } from '../frame/text-contexts';
import { Fact, FactList } from '../widgets/fact-list';
import { SourceDirectoryTags } from '../widgets/source-directory-tags';
import { UriLink } from '../widgets/uri-link';

export interface ConfigurationSummaryValue {
  sources: readonly string[];
  toUri: string;
  skillUri?: string;
  scheduleLabel: string;
}

interface CompileConfigurationSummaryProps {
  value: ConfigurationSummaryValue;
  isTargetVisible?: boolean;
  onOpenUri?(uri: string): void;
}

/** A task's configuration, read-only. */
export function CompileConfigurationSummary({
  value,
  isTargetVisible = true,
  onOpenUri,
}: CompileConfigurationSummaryProps) {
  const { t } = useTranslate();
  return (
    <FactList>
      <Fact label={t('source_directory', {}, '源目录')} width="full">
        <SourceDirectoryTags sources={value.sources} onOpenUri={onOpenUri} />
      </Fact>
      <Fact label={t('target_directory', {}, '目标目录')} width="full">
        {isTargetVisible ? (
          <UriLink uri={value.toUri} onOpen={onOpenUri} />
        ) : (
          t('no_permission_to_view', {}, '无权限查看')
        )}
      </Fact>
      <Fact label={t('compile_skill', {}, '编译 Skill')} width="full">
        {value.skillUri ? <UriLink uri={value.skillUri} onOpen={onOpenUri} /> : '-'}
      </Fact>
      <Fact label={t('scheduled_update', {}, '定时更新')} width="full">
        {value.scheduleLabel}
      </Fact>
    </FactList>
  );
}
