import './message-list-loading.css';

/** The row and column of each cell of a diamond, clockwise from the top. */
const CELLS = ['1 / 3', '2 / 4', '3 / 5', '4 / 4', '5 / 3', '4 / 2', '3 / 1', '2 / 2'];

export function MessageListLoading({ label }: { label: string }) {
  return (
    <div className="kx-halvet-bot__list kx-halvet-bot__list--loading" role="status">
      <span className="kx-halvet-bot__loading-diamond" aria-hidden="true">
        {CELLS.map((gridArea, index) => (
          <span key={gridArea} style={{ gridArea, animationDelay: `${index * 100}ms` }} />
        ))}
      </span>
      {label}
    </div>
  );
}
