/*
 * Renders the available view modes as a radio group and reports the chosen value through `change`.
 * Exactly two modes get the special toggle styling; any other number falls back to a plain group
 * without a class.
 */
import { Radio } from 'antd';
import { useViewerPrefix } from '../config/use-viewer-config';
import type { ViewModeOption } from '../viewer-adapter';
import { CodeIcon, EyeIcon } from './viewer-icons';

export interface ViewModeControl {
  available: readonly ViewModeOption[];
  current: string | undefined;
  change(mode: string): void;
}

export function ViewModeToggle({ modes: { available, current, change } }: { modes: ViewModeControl }) {
  const prefix = useViewerPrefix();
  const toggle = `${prefix}__view-mode-toggle`;
  const isPair = available.length === 2;
  // Icons exist for preview and source only, so a pair with any other mode shows text alone.
  const hasIcons = isPair && available.every(({ value }) => value === 'preview' || value === 'source');
  // The modifier names the selected half. Any current value other than `preview`, even undefined,
  // is styled as `source`.
  const pairClass = hasIcons
    ? `${toggle} ${toggle}--${current === 'preview' ? 'preview' : 'source'}`
    : `${toggle}--text`;

  return (
    <Radio.Group
      size="small"
      className={isPair ? pairClass : undefined}
      value={current}
      onChange={(event) => change(event.target.value)}
    >
      {available.map(({ value, label, disabled }) => {
        // The fallback is only drawn when `hasIcons` holds, and the value is then `source`.
        const Icon = value === 'preview' ? EyeIcon : CodeIcon;
        return (
          <Radio.Button key={value} value={value} disabled={disabled}>
            <span className={`${prefix}__view-mode-option`}>
              {hasIcons && <Icon className={`${prefix}__view-mode-icon`} />}
              <span className={`${prefix}__view-mode-label`}>{label}</span>
            </span>
          </Radio.Button>
        );
      })}
    </Radio.Group>
  );
}
