import { Card, CardRow } from '@renderer/components/cards/card';
import { CheckIcon, CopyIcon, OpenLinkIcon } from '@renderer/components/icons/line-icons';
import { textIn } from '@renderer/language/pick-text';
import { writeClipboardText } from '@renderer/platform/clipboard/clipboard-writer';
import type { ReleaseDownloadsInfo } from '@shared/preferences';
import { LoadingNote } from '@ui-base/controls/primitives/loading-note';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { useMomentary } from '@ui-base/state/use-momentary';
import { Button, Tag } from 'antd';
import { useState } from 'react';
import type { SectionProps } from '../section-props';
import { releaseInstallerList } from './release-installers';

interface ShareCardProps extends SectionProps {
  info: ReleaseDownloadsInfo | undefined;
  isLoading: boolean;
  version: string;
  shareText: string;
}

const LINK_COPIED_MS = 2000;

/** Shows shareable links to the current release's installers. */
export function ShareCard({
  language,
  info,
  isLoading,
  version,
  shareText,
  onNotify,
  onOpenExternal,
}: ShareCardProps) {
  const [copiedLink, setCopiedLink] = useMomentary<string>(LINK_COPIED_MS);
  const [isPreviewOpen, setPreviewOpen] = useState(false);
  const text = textIn(language);
  const downloads = info?.downloads ?? null;
  const installers = releaseInstallerList(language, downloads);
  const packages = [
    { id: 'linux-x64-appimage', architecture: 'x64', url: downloads?.linuxX64AppImage },
    { id: 'linux-arm64-appimage', architecture: 'arm64', url: downloads?.linuxArm64AppImage },
  ].filter(({ url }) => url);

  const copyLink = async (id: string, title: string, url: string) => {
    try {
      await writeClipboardText(url);
      setCopiedLink(id);
      onNotify({ ok: true, text: text(`已复制 ${title} 下载链接`, `Copied ${title} download link`) });
    } catch {
      onNotify({ ok: false, text: text('复制链接失败，请稍后重试', 'Failed to copy link') });
    }
  };
  const copyIcon = (id: string) => (copiedLink === id ? <CheckIcon size={14} /> : <CopyIcon size={14} />);

  return (
    <Card
      data-section="about-share-card"
      title={text('分享给同事', 'Share with Colleagues')}
      tags={version && downloads && <Tag color="blue">v{version}</Tag>}
      note={text(
        '点击上方「分享给同事」一键复制排版好的应用介绍与四端下载链接，也可单独复制或下载对应平台安装包',
        'Click "Share with Colleagues" above to copy a formatted intro and all 4 installer links, or copy individual links below.',
      )}
      actions={
        <Button
          type="text"
          size="small"
          aria-expanded={isPreviewOpen}
          data-action="about-share-preview-toggle"
          onClick={() => setPreviewOpen(!isPreviewOpen)}
        >
          {isPreviewOpen ? text('收起预览', 'Hide Preview') : text('预览文案', 'Preview')}
        </Button>
      }
    >
      {isLoading ? (
        <LoadingNote text={text('正在获取最新安装包链接…', 'Loading latest installer links…')} />
      ) : (
        installers.length === 0 && (
          <p className="kx-release-note">
            {text(
              '暂未获取到在线安装包链接，点击上方「分享给同事」仍可复制应用介绍与使用文档链接。',
              'Online installer links are unavailable right now. You can still copy the app overview and documentation links.',
            )}
          </p>
        )
      )}
      {installers.map(({ id, title, format, subtitle, url }) => (
        <CardRow
          key={id}
          data-share-platform={id}
          title={title}
          tags={<Tag>{format}</Tag>}
          note={subtitle}
          actions={
            <>
              <Tooltip
                content={
                  copiedLink === id
                    ? text('已复制链接', 'Link copied')
                    : text('复制下载链接', 'Copy download link')
                }
              >
                <Button
                  type="text"
                  size="small"
                  icon={copyIcon(id)}
                  aria-label={text(`复制 ${title} 下载链接`, `Copy ${title} link`)}
                  onClick={() => copyLink(id, title, url)}
                />
              </Tooltip>
              <Tooltip content={text('打开下载链接', 'Open download link')}>
                <Button
                  type="text"
                  size="small"
                  icon={<OpenLinkIcon size={14} />}
                  aria-label={text(`下载 ${title} 安装包`, `Download ${title}`)}
                  onClick={() => onOpenExternal(url)}
                />
              </Tooltip>
            </>
          }
        />
      ))}
      {packages.length > 0 && (
        <CardRow
          title={<span>{text('其他 Linux 便携包：', 'Other Linux packages:')}</span>}
          actions={packages.map(({ id, architecture, url }) => (
            <Button
              key={id}
              size="small"
              icon={copyIcon(id)}
              onClick={() => copyLink(id, `Linux AppImage (${architecture})`, url!)}
            >
              AppImage ({architecture})
            </Button>
          ))}
        />
      )}
      {isPreviewOpen && (
        <pre className="kx-text-block" data-section="about-share-preview">
          {shareText}
        </pre>
      )}
    </Card>
  );
}
