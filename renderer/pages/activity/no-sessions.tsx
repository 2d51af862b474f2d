/*
 * Fills an empty session view with a title, the reason if reading failed, and a button that scans
 * again.
 */
import type { RemoteMachine } from '@shared/machines';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';
import { Button } from 'antd';

interface NoSessionsProps {
  remote?: RemoteMachine;
  /** Why an agent's sessions can't be read. */
  unreadReason?: string;
  /**
   * antd ignores clicks on a loading button, so a running scan can't be requested again from here.
   */
  loading: boolean;
  onRefresh: () => void;
}

export function NoSessions({ remote, unreadReason, loading, onRefresh }: NoSessionsProps) {
  // Gives way to another title when there is an unreadReason, because unreadable records must not
  // be reported as absent.
  const title = remote ? `暂无远端 ${remote.name} 的 Agent 运行记录` : '暂无本机 Agent 运行记录';
  return (
    <div className="kx-no-sessions" lang="zh-CN">
      <EmptyState
        illustration="search"
        title={unreadReason ? 'Agent 运行记录无法读取' : title}
        description={unreadReason}
        action={
          <Button type="primary" size="small" loading={loading} onClick={onRefresh}>
            重新扫描
          </Button>
        }
      />
    </div>
  );
}
