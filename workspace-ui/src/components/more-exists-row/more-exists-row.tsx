import './more-exists-row.css';
import { translate } from '@workspace-ui/i18n/translate';

/** The last row of a list that isn't complete. Advises a narrower search. */
export const MoreExistsRow = () => (
  <div className="kx-more-exists-row">
    {translate('more_exists_narrow', '还有更多结果，输入更多内容可缩小范围')}
  </div>
);
