interface Keeper {
  openLink(url: string): void;
  platform: string;
  minWidth: number;
  minHeight: number;
}

// With the command key these open windows of the browser, or save and print the page as if it were one.
const BROWSER_KEYS = 'nthijopsu';

/** Keeps the window one application's: no other page in it, no other window beside it, no useless size. */
export function keepWindow({ openLink, platform, minWidth, minHeight }: Keeper): void {
  const isOurs = (url: string) => new URL(url, location.href).origin === location.origin;

  navigation.addEventListener('navigate', (event) => {
    const { url, sameDocument } = event.destination;
    if (sameDocument || event.downloadRequest !== null || isOurs(url)) return;
    event.preventDefault();
    openLink(url);
  });

  // A click that would leave the page, or open a further window or tab.
  const followLink = (event: MouseEvent) => {
    const link = event.composedPath().find((node) => node instanceof HTMLAnchorElement);
    if (!link?.href || link.hasAttribute('download') || event.defaultPrevented) return;
    const newWindow = link.target !== '' && link.target !== '_self';
    const plainClick = event.button === 0 && !event.ctrlKey && !event.metaKey && !event.shiftKey;
    if (isOurs(link.href) && !newWindow && plainClick) return;
    event.preventDefault();
    openLink(link.href);
  };
  addEventListener('click', followLink);
  addEventListener('auxclick', (event) => event.button === 1 && followLink(event));
  window.open = (url) => {
    if (url) openLink(new URL(url, location.href).href);
    return null;
  };

  addEventListener('keydown', (event) => {
    const command = platform === 'darwin' ? event.metaKey : event.ctrlKey;
    if (command && BROWSER_KEYS.includes(event.key.toLowerCase())) event.preventDefault();
  });

  // A file dropped where nothing takes it would replace the page.
  addEventListener('dragover', (event) => {
    if (event.defaultPrevented || !event.dataTransfer?.types.includes('Files')) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = 'none';
  });

  // A window has no place and size yet when this runs.
  addEventListener('load', bringIntoView);

  const keepSize = () => {
    if (outerWidth < minWidth || outerHeight < minHeight) {
      resizeTo(Math.max(outerWidth, minWidth), Math.max(outerHeight, minHeight));
    }
  };
  let resized: ReturnType<typeof setTimeout> | undefined;
  addEventListener('resize', () => {
    clearTimeout(resized);
    resized = setTimeout(keepSize, 150);
  });
}

/** The screen on which the window was closed may be gone. */
function bringIntoView(): void {
  const { availLeft, availTop, availWidth, availHeight } = screen as Screen & Record<string, number>;
  const isVisible =
    screenX < availLeft! + availWidth &&
    screenX + outerWidth > availLeft! &&
    screenY < availTop! + availHeight &&
    screenY + outerHeight > availTop!;
  // The browser corrects every place that it is asked for.
  if (!isVisible) moveTo(screenX, screenY);
}
