import { lineIcon } from '@ui-base/icons/line-art';

const HIDDEN = { 'aria-hidden': true };
const RING = 'M8 14A6 6 0 1 0 8 2a6 6 0 0 0 0 12Z';
const THUMB =
  'M5 7v6.5H2.5V7H5Zm0 0 2.5-4.5c1.2 0 1.8.9 1.5 2L8.7 6h3.8c.8 0 1.3.7 1.1 1.4l-1.2 5c-.1.6-.7 1.1-1.3 1.1H5';

/* @__NO_SIDE_EFFECTS__ */
const icon = (path: string) => lineIcon(16, path, HIDDEN);

export const CopyIcon = icon('M5.5 5.5h8v8h-8v-8ZM10.5 3.5v-1h-8v8h1');
export const CheckIcon = icon('m3 8.5 3.2 3.2L13 4.8');
export const SunIcon = icon(
  'M8 10.5a2.5 2.5 0 1 0 0-5 2.5 2.5 0 0 0 0 5ZM8 1.8v1.2M8 13v1.2M1.8 8H3M13 8h1.2M3.6 3.6l.9.9M11.5 11.5l.9.9M3.6 12.4l.9-.9M11.5 4.5l.9-.9',
);
export const MoonIcon = icon('M13.5 9.5A5.7 5.7 0 0 1 6.5 2.5a5.7 5.7 0 1 0 7 7Z');
export const ChevronDownIcon = icon('m4.5 6.3 3.5 3.5 3.5-3.5');
export const MinusIcon = icon('M3.5 8h9');
export const PlusIcon = icon('M3.5 8h9M8 3.5v9');
export const ResetIcon = icon('M3 8.5A5 5 0 1 0 4.5 4.5L3 6m0-3v3h3');
export const DownloadIcon = icon('M8 2.5v8m-3-3 3 3 3-3M3 13.5h10');
export const ScrollDownIcon = icon('M8 3v10m-4-4 4 4 4-4');
export const ThumbIcon = icon(THUMB);
export const SpeakerIcon = icon('M2.5 6v4H5l3 3V3L5 6H2.5ZM10.5 6a3 3 0 0 1 0 4M12.3 4a5.7 5.7 0 0 1 0 8');
export const StopIcon = icon('M4 4h8v8H4V4Z');
export const MoreIcon = icon('M3.2 8h.6M7.7 8h.6M12.2 8h.6');
export const BranchIcon = icon('M2 8h4l3-4h4.5m-2-2 2 2-2 2M7.5 10 9 12h4.5m-2-2 2 2-2 2');
export const HookIcon = icon(
  'M10.5 5a1.5 1.5 0 1 0 0-3 1.5 1.5 0 0 0 0 3Zm0 0v5.5a3.2 3.2 0 0 1-6.5 0V8l2 2',
);
export const FileIcon = icon('M9 2H3.5v12h9V5.5L9 2Zm0 0v3.5h3.5');
export const ReadIcon = icon(
  'M8 4.5C6.8 3.3 4.5 3 2 3.2v9c2.5-.2 4.8.1 6 1.3 1.2-1.2 3.5-1.5 6-1.3v-9c-2.5-.2-4.8.1-6 1.3Zm0 0v9',
);
export const ListIcon = icon('M6 4h7.5M6 8h7.5M6 12h7.5M2.7 4h.3M2.7 8h.3M2.7 12h.3');
export const SearchIcon = icon('M7.2 11.7a4.5 4.5 0 1 0 0-9 4.5 4.5 0 0 0 0 9Zm3.3-1.2 3 3');
export const TerminalIcon = icon('M2 3h12v10H2V3Zm2.7 3.2L6.5 8 4.7 9.8M8.5 10h2.5');
export const PlugIcon = icon('M6 2v3M10 2v3M4 5h8v2.5a4 4 0 0 1-8 0V5Zm4 6.5V14');
export const GlobeIcon = icon(`${RING}M2 8h12M8 2c-3 3.3-3 8.7 0 12 3-3.3 3-8.7 0-12Z`);
export const ExternalLinkIcon = icon('M6.5 3H3v10h10V9.5M9.5 3H13v3.5M13 3 7.5 8.5');
export const RingIcon = icon(RING);
export const QueuedIcon = icon(`${RING}M8 5v3.2l2 1.3`);
export const RunningIcon = icon('M14 8a6 6 0 1 1-6-6');
export const SuccessIcon = icon(`${RING}M5.4 8.2l1.8 1.8 3.4-3.7`);
export const FailedIcon = icon(`${RING}M6 6l4 4M10 6l-4 4`);
export const DeclinedIcon = icon(`${RING}M5.5 8h5`);
export const AlertIcon = icon(`${RING}M8 5v3.5M8 11v.1`);
