import type { FileBrowserProps } from './file-browser-props';

export function FileBrowser({ uri }: FileBrowserProps) {
  return <div className="kx-file-browser">{uri}</div>;
}
