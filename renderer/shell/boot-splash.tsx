/**
 * Matches the static splash in the HTML document, which it replaces. The text is Chinese in both languages.
 */
export function BootSplash() {
  return (
    <div className="kx-boot-splash" data-drag-region="boot-splash" lang="zh-CN">
      <i />
      正在启动 Quorindale…
    </div>
  );
}
