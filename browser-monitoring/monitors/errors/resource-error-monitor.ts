import type { Client } from '../../core/client-types';
import { onEvent } from '../../subjects/page-subjects';

/** Reports the pictures, scripts and style sheets that failed to load. */
export function ResourceErrorMonitor(client: Client): void {
  const report = ({ url }: { url: string }) => {
    if (url && URL.canParse(url, location.href)) {
      client.report({
        ev_type: 'resource_error',
        payload: { url: reportableUrl(new URL(url, location.href)) },
      });
    }
  };
  const onError = ({ target }: Event) => target instanceof Element && report(failedElement(target));

  client.destroyAgent.set('resourceError', 'resource_error', [onEvent(window, 'error', onError)]);
  client.provide('reportResourceError', report);
  client.provide('reportSri', report);
}

export const failedElement = (element: Element) => ({
  tagName: element.tagName,
  url: element.getAttribute('href') || element.getAttribute('src') || '',
});

/** Pictures in documents have signed addresses, and a `data:` address is content itself. */
function reportableUrl({ protocol, origin, pathname }: URL): string {
  if (!/^https?:$/.test(protocol)) return protocol;
  return origin === location.origin ? origin + pathname : origin;
}
