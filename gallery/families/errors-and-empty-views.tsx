/*
 * Lays out failure messages, empty states, a loading note and a crashed region in the sizes the
 * interface offers. The failure examples draw on one function for their title, description,
 * details and action, and vary only the size and the width around it. The crash example throws
 * during rendering inside an error boundary, which keeps the failure within its own box. None of
 * these examples holds state.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { LoadingNote } from '@ui-base/controls/primitives/loading-note';
import { ErrorBoundary } from '@workspace-ui/components/error-boundary/error-boundary';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';
import { ErrorContent } from '@workspace-ui/components/error-content/error-content';
import { SearchStartIllustration } from '@workspace-ui/components/error-content/illustrations';
import { type Family, say } from '../family';

/**
 * Several lines, including a request line and an indented stack frame, so that the details area
 * has line breaks and spacing to preserve.
 */
const DETAILS = `GET /api/v1/fs/ls 500
Request ID: req-7f3a-1
KxClientError: The index is being rebuilt
    at createKxClient (create-kx-client.ts:88:11)`;

const retry = () => <Button size="small">{say('重试', 'Retry')}</Button>;
/**
 * A function, so the texts are translated when a view renders and each view gets its own button
 * element. The button has no click handler and only shows where an action sits.
 */
const failure = () => ({
  title: say('加载失败', 'Failed to load'),
  description: say('服务器在 12 秒内没有响应', 'The server did not answer within 12 seconds'),
  details: DETAILS,
  actions: retry(),
});

function Failures() {
  return (['default', 'compact'] as const).map((size) => (
    <div key={size} className="gallery-box" style={{ width: 400 }}>
      <ErrorContent size={size} {...failure()} />
    </div>
  ));
}

/**
 * In the narrow boxes, details={undefined} comes after the spread and so overrides the shared
 * value. Placed before it, the details would return.
 */
function InlineFailures() {
  return (
    <div className="gallery-column" style={{ width: 480 }}>
      <ErrorContent size="inline" {...failure()} />
      <ErrorContent size="inline-card" {...failure()} />
      <div style={{ width: 300 }}>
        <ErrorContent size="inline" {...failure()} details={undefined} />
      </div>
      <div style={{ width: 300 }}>
        <ErrorContent size="inline-card" {...failure()} details={undefined} />
      </div>
    </div>
  );
}

/**
 * The const assertion keeps the names as literals that the illustration prop can check. Each name
 * is also the key and the visible title, so it must occur only once.
 */
const ILLUSTRATIONS = [
  'folder',
  'tray',
  'search',
  'documents',
  'chart',
  'conversation',
  'people',
  'unavailable',
  'forbidden',
  'network-error',
  'load-failed',
  'crash',
] as const;

function EmptyStates() {
  // The action is false for each name but 'folder', and React renders nothing for false, so one of
  // the twelve boxes has a button.
  return ILLUSTRATIONS.map((name) => (
    <div key={name} className="gallery-box">
      <EmptyState
        illustration={name}
        title={name}
        description={say('导入的资料会出现在这里', 'Imported resources appear here')}
        action={name === 'folder' && <Button size="small">{say('导入资料', 'Import resources')}</Button>}
      />
    </div>
  ));
}

function CompactEmptyState() {
  return (
    <>
      <div className="gallery-box" style={{ width: 240 }}>
        <EmptyState size="compact" illustration="search" title={say('没有匹配的文件', 'No files match')} />
      </div>
      <div className="gallery-box">
        <SearchStartIllustration />
      </div>
    </>
  );
}

/**
 * The return type never fits a function that only throws, and still lets it be used as a
 * component.
 */
function Broken(): never {
  throw new Error('This example always fails');
}

/**
 * The boundary has to be a parent of the failing component, because React does not let a component
 * catch its own rendering error. The empty onError means the example does nothing further when the
 * error is reported.
 */
function Crash() {
  return (
    <div className="gallery-box" style={{ width: 400 }}>
      <ErrorBoundary onError={() => {}}>
        <Broken />
      </ErrorBoundary>
    </div>
  );
}

export default {
  title: 'Failed and empty views',
  examples: {
    // Wrapped in a function so that say runs when the example is rendered, not when the module
    // loads.
    Waiting: () => <LoadingNote text={say('正在扫描本机会话…', 'Scanning local sessions…')} />,
    'Failed view': Failures,
    'On one line, and as a card': InlineFailures,
    'Empty views': EmptyStates,
    'In a narrow panel, and before a search': CompactEmptyState,
    'A region that crashed': Crash,
  },
} satisfies Family;
