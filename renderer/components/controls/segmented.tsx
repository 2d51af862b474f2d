import { Segmented as KitSegmented, type SegmentedProps } from 'antd';

/** antd's Segmented makes the group an extra tab stop before the selected option; this one doesn't. */
export const Segmented = <Value extends string>(props: SegmentedProps<Value>) => (
  <KitSegmented<Value> {...props} tabIndex={-1} />
);
