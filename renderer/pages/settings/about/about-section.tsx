import './about-section.css';
import { useNotices } from '@renderer/components/actions/notices';
import { Card } from '@renderer/components/cards/card';
import { CheckIcon } from '@renderer/components/icons/line-icons';
import { pickText, textIn } from '@renderer/language/pick-text';
import type { SettingsPageProps } from '@renderer/pages/page-props';
import { writeClipboardText } from '@renderer/platform/clipboard/clipboard-writer';
import type { ReleaseDownloadsInfo } from '@shared/preferences';
import { useMomentary } from '@ui-base/state/use-momentary';
import { Alert, Button, Progress, Tag } from 'antd';
import { useState } from 'react';
import { SectionHeading } from '../section-heading';
import type { SectionProps } from '../section-props';
import { versionLabel } from './release-installers';
import { ShareCard } from './share-card';
import { buildShareText } from './share-text';
import { neverUpdates, updaterStatusLabel } from './updater-status';
import { useReleaseDownloads } from './use-release-downloads';

type AboutSectionProps = SectionProps &
  Pick<
    SettingsPageProps,
    | 'platform'
    | 'updaterState'
    | 'onCheckUpdates'
    | 'onDownloadUpdate'
    | 'onGetReleaseDownloads'
    | 'onInstallUpdate'
  >;

const SHARE_COPIED_MS = 2500;

export function AboutSection(props: AboutSectionProps) {
  const { language, updaterState, onNotify } = props;
  const { currentVersion } = updaterState;
  const release = useReleaseDownloads(props.onGetReleaseDownloads);
  const [isCopied, setCopied] = useMomentary<true>(SHARE_COPIED_MS);
  const [isSharing, setSharing] = useState(false);
  const text = textIn(language);

  const shareTextFor = (info: ReleaseDownloadsInfo | undefined) =>
    buildShareText({
      language,
      version: versionLabel(info, currentVersion),
      hasUpdates: !neverUpdates(updaterState),
      downloads: info?.downloads ?? null,
    });

  const share = async () => {
    setSharing(true);
    const info = release.info ?? (await release.load());
    try {
      await writeClipboardText(shareTextFor(info));
      setCopied(true);
      onNotify({
        ok: true,
        text: info?.downloads
          ? text(
              '已复制应用介绍与 4 种下载链接，可直接粘贴发给同事',
              'Copied app overview and all 4 installer links to clipboard',
            )
          : text(
              '已复制应用介绍与文档链接（暂未获取到在线安装包链接）',
              'Copied app overview and docs (online installer links unavailable)',
            ),
      });
    } catch {
      onNotify({ ok: false, text: text('复制失败，请稍后重试', 'Copy failed, please try again') });
    }
    setSharing(false);
  };

  return (
    <>
      <SectionHeading
        title={text('关于与更新', 'About & Updates')}
        actions={
          <>
            <Button
              icon={isCopied && <CheckIcon size={16} />}
              loading={isSharing}
              data-action="about-share-colleagues"
              onClick={share}
            >
              {isCopied ? text('已复制分享文案', 'Copied') : text('分享给同事', 'Share with Colleagues')}
            </Button>
            <UpdateButton {...props} />
          </>
        }
      />
      <VersionCard {...props} />
      <ShareCard
        {...{ language, onNotify }}
        info={release.info}
        isLoading={release.isLoading}
        version={versionLabel(release.info, currentVersion)}
        shareText={shareTextFor(release.info)}
        onOpenExternal={props.onOpenExternal}
      />
    </>
  );
}

/** The button for the next update step: check, download or install. */
function UpdateButton({
  language,
  updaterState,
  onNotify,
  onCheckUpdates,
  onDownloadUpdate,
  onInstallUpdate,
}: AboutSectionProps) {
  const { notifyFailure } = useNotices();
  const { status, latestVersion } = updaterState;
  const text = textIn(language);
  const button = (label: string, action: () => Promise<void>, loading = false) => (
    <Button type="primary" loading={loading} onClick={() => notifyFailure(action())}>
      {label}
    </Button>
  );
  if (status === 'downloaded') {
    return button(
      text(`重启并安装 v${latestVersion}`, `Restart & Install v${latestVersion}`),
      onInstallUpdate,
    );
  }
  if (status === 'available') {
    return button(text(`下载更新 v${latestVersion}`, `Download v${latestVersion}`), onDownloadUpdate);
  }
  const check = async () => {
    await onCheckUpdates();
    // This build can't update, so say so; otherwise the click would have no visible effect.
    if (neverUpdates(updaterState)) {
      onNotify({ ok: false, text: updaterStatusLabel(updaterState, language).text });
    }
  };
  return button(text('检查更新', 'Check for Updates'), check, status === 'checking');
}

function VersionCard({ language, platform, updaterState }: AboutSectionProps) {
  const { status, buildId, currentVersion, downloadProgress, errorMessage, releaseNotes } = updaterState;
  const label = updaterStatusLabel(updaterState, language);
  return (
    <Card
      title={`Quorindale Desktop v${currentVersion}`}
      note={
        pickText(language, '当前运行平台：', 'Platform: ') +
        platform +
        (buildId && pickText(language, ` · 构建 ${buildId}`, ` · Build ${buildId}`))
      }
      actions={<Tag color={label.colour}>{label.text}</Tag>}
    >
      {status === 'downloading' && (
        <Progress
          aria-label={label.text}
          percent={downloadProgress}
          status="active"
          showInfo={false}
          size={{ height: 4 }}
        />
      )}
      {errorMessage && (
        <Alert type={neverUpdates(updaterState) ? 'info' : 'warning'} title={errorMessage} showIcon />
      )}
      {releaseNotes && <div className="kx-text-block">{releaseNotes}</div>}
    </Card>
  );
}
