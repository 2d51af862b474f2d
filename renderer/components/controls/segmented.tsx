import { Segmented as KitSegmented, type SegmentedProps } from 'antd';

/** The kit's group would take a press of the Tab key for itself, before the one for its choice. */
export const Segmented = <Value extends string>(props: SegmentedProps<Value>) => (
  <KitSegmented<Value> {...props} tabIndex={-1} />
);
