import './agent-connect-skeleton.css';
import type { AgentConnectTabId } from '../catalog/agent-connect-catalog';

export interface AgentConnectSkeletonProps {
  /** The real header is shown above the skeleton. */
  embedded: boolean;
  tabId: AgentConnectTabId;
}

type Width = number | `${number}%`;

const LABEL_WIDTHS = {
  mainstream: [64, 92, 68, 56, 84, 88, 52, 60, 78, 98, 76, 114, 70, 44, 58, 76],
  custom: [68, 58, 58, 62],
};

/** The outline of the guides in grey shapes. */
export function AgentConnectSkeleton({ embedded, tabId }: AgentConnectSkeletonProps) {
  return (
    <div className="kx-agent-connect__skeleton" aria-hidden="true">
      {!embedded && (
        <div className="kx-agent-connect__header">
          <Shape width={96} height={16} />
          <Shape width={240} height={16} />
        </div>
      )}
      <div className="kx-agent-connect__layout">
        <div className="kx-agent-connect__list">
          {LABEL_WIDTHS[tabId].map((width, row) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the rows are constant
            <div key={row} className="kx-agent-connect__placeholder-item">
              <Shape width={18} height={18} />
              <Shape width={width} />
            </div>
          ))}
        </div>
        <div className="kx-agent-connect__detail">
          <div className="kx-agent-connect__identity">
            <Shape width={48} height={48} />
            <div className="kx-agent-connect__summary kx-agent-connect__placeholder-lines">
              <Shape width={140} height={16} />
              <Shape width="70%" />
              {tabId === 'mainstream' && <Shape width={96} height={18} />}
            </div>
          </div>
          <div className="kx-agent-connect__instructions-header">
            <Shape width={160} />
            <Shape width={140} height={28} />
          </div>
          <Paragraph widths={['100%', '64%']} />
          <div className="kx-agent-connect__code-block">
            <Paragraph widths={['92%', '86%', '34%']} />
          </div>
          <Paragraph widths={['100%', '88%', '40%']} />
          <Paragraph widths={['100%', '64%']} />
        </div>
      </div>
    </div>
  );
}

const Paragraph = ({ widths }: { widths: Width[] }) => (
  <div className="kx-agent-connect__placeholder-lines">
    {widths.map((width) => (
      <Shape key={width} width={width} />
    ))}
  </div>
);

const Shape = ({ width, height = 12 }: { width: Width; height?: number }) => (
  <span className="kx-agent-connect__placeholder" style={{ width, height }} />
);
