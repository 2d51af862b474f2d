import { lineIcon } from '@ui-base/icons/line-art';

export const PreviousIcon = lineIcon(16, 'M10 3.5 5.5 8l4.5 4.5');
export const NextIcon = lineIcon(16, 'M6 3.5 10.5 8 6 12.5');
export const ExpandIcon = lineIcon(16, 'M9.5 2.5h4v4m0-4L9.5 6.5m-3 7h-4v-4m0 4 4-4');
