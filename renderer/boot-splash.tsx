/** The same picture as the document's own, which it replaces. */
export function BootSplash() {
  return (
    <div className="kx-boot-splash" data-drag-region="boot-splash">
      <i />
      <span lang="zh-CN">正在启动 Quorindale…</span>
      <span lang="en-US">Starting Quorindale…</span>
    </div>
  );
}
