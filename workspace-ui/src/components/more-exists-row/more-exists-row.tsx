import './more-exists-row.css';
import { Button } from '@ui-base/controls/primitives/button';
import { translate } from '@workspace-ui/i18n/translate';

interface MoreExistsRowProps {
  /** Loads the next page. Without it, the row advises a narrower search. */
  onLoadMore?(): void;
  loading?: boolean;
}

/** The last row of a list that isn't complete. */
export function MoreExistsRow({ onLoadMore, loading }: MoreExistsRowProps) {
  return (
    <div className="kx-more-exists-row">
      {onLoadMore ? (
        <Button variant="text" size="small" loading={loading} onClick={onLoadMore}>
          {translate('more_exists_load', '加载更多')}
        </Button>
      ) : (
        translate('more_exists_narrow', '还有更多结果，输入更多内容可缩小范围')
      )}
    </div>
  );
}
