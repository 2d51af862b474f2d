/** The same picture as the document's own, which it replaces. Chinese in both languages. */
export function BootSplash() {
  return (
    <div className="kx-boot-splash" data-drag-region="boot-splash" lang="zh-CN">
      <i />
      正在启动 Quorindale…
    </div>
  );
}
