/*
 * Offers aspect ratios as a radio group in which a small outline of the shape stands before each
 * label. It only supplies defaults and an option renderer to `RadioGroupConfig`; the caller
 * provides the options.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import { RadioGroupConfig, type RadioGroupConfigProps, type RadioOption } from './radio-group-config';

export const ImageRatio = {
  Ratio_Adaptive: 'adaptive',
  Ratio_1_1: '1:1',
  Ratio_3_4: '3:4',
  Ratio_4_3: '4:3',
  Ratio_16_9: '16:9',
  Ratio_9_16: '9:16',
  Ratio_2_3: '2:3',
  Ratio_3_2: '3:2',
  Ratio_21_9: '21:9',
} as const;

/**
 * Also used for "adaptive" and for a ratio that has no entry below.
 */
const SQUARE = [11.8, 11.8] as const;
const OUTLINES: Record<string, readonly [width: number, height: number]> = {
  '2:3': [7.8, 11.8],
  '3:2': [11.8, 7.8],
  '3:4': [8.8, 11.8],
  '4:3': [11.8, 8.8],
  '9:16': [6.8, 12.8],
  '16:9': [12.8, 6.8],
  '21:9': [12.8, 4.8],
};

export function RatioConfig(props: RadioGroupConfigProps) {
  const className = useBlockClass('sender-params-config-ratio-option');
  const renderOption = ({ value, label }: RadioOption) => (
    <span className={className}>
      <RatioIcon ratio={String(value)} />
      {label}
    </span>
  );
  // The props come last, so a caller can replace the look and even `renderOption`.
  return <RadioGroupConfig isFullBgc autoWrap={false} renderOption={renderOption} {...props} />;
}

/**
 * Centres the outline in a 16 by 16 box: "16:9" is 12.8 by 6.8, so its corner lies at 1.6, 4.6.
 */
function RatioIcon({ ratio }: { ratio: string }) {
  const [width, height] = OUTLINES[ratio] ?? SQUARE;
  return (
    <svg
      aria-hidden="true"
      width="16"
      height="16"
      fill="none"
      stroke="currentColor"
      strokeWidth="1.2"
      strokeLinecap="round"
    >
      <rect x={8 - width / 2} y={8 - height / 2} width={width} height={height} rx="1.5" />
      {ratio === ImageRatio.Ratio_Adaptive && <path d="M5 7.5V5h2.5M11 8.5V11H8.5" />}
    </svg>
  );
}
