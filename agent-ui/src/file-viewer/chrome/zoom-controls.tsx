/*
 * Shows the zoom as a percentage and offers steps, fitting and, where the viewer has `zoomTo`,
 * typing a value. Scales are plain factors throughout, so 1 means 100%, and only `percentText` and
 * `parseScale` convert them. The editor keeps its text as a local draft until the field loses
 * focus; then the draft is parsed, clamped and sent, and the field shows the viewer's state again.
 */
import { consumeKey } from '@ui-base/controls/floating/escape-layers';
import { clamp } from '@ui-base/numbers/clamp';
import { Input } from 'antd';
import { type KeyboardEvent, useRef, useState } from 'react';
import { useViewerPrefix } from '../config/use-viewer-config';
import type { ViewerTranslator } from '../config/viewer-labels';
import type { ViewerHandle, ZoomState } from '../viewer-handle';
import { ToolbarButton } from './toolbar-button';
import { FitPageIcon, FitWidthIcon, ZoomInIcon, ZoomOutIcon } from './viewer-icons';

interface ZoomControlsProps {
  zoom: NonNullable<ViewerHandle['zoom']>;
  /**
   * While it is undefined, the text reads 100%, both step buttons stay enabled and no editor is
   * offered, since its limits are unknown.
   */
  state: ZoomState | undefined;
  translate: ViewerTranslator;
}

export function ZoomControls({ zoom, state, translate }: ZoomControlsProps) {
  const prefix = useViewerPrefix();
  const action = `${prefix}__zoom-action`;
  return (
    <div className={`${prefix}__zoom-controls`}>
      <div className={`${prefix}__zoom-controls-scale`}>
        <ToolbarButton
          className={action}
          label={translate('toolbar.zoomOut')}
          disabled={state && state.value <= state.min}
          onClick={() => zoom.zoomOut()}
        >
          <ZoomOutIcon />
        </ToolbarButton>
        {zoom.zoomTo && state ? (
          <ZoomEditor
            state={state}
            label={translate('toolbar.zoomPercentage')}
            zoomTo={(scale) => zoom.zoomTo?.(scale)}
          />
        ) : (
          <span className={`${prefix}__zoom-info`} aria-live="polite">
            {percentText(state?.value ?? 1)}%
          </span>
        )}
        <ToolbarButton
          className={action}
          label={translate('toolbar.zoomIn')}
          disabled={state && state.value >= state.max}
          onClick={() => zoom.zoomIn()}
        >
          <ZoomInIcon />
        </ToolbarButton>
      </div>
      <span className={`${prefix}__toolbar-divider`} />
      <div className={`${prefix}__zoom-controls-fit`}>
        <ToolbarButton
          label={translate('toolbar.fitContainer')}
          disabled={!zoom.fitContainer}
          onClick={() => zoom.fitContainer?.()}
        >
          <FitPageIcon />
        </ToolbarButton>
        <ToolbarButton
          label={translate('toolbar.fitWidth')}
          disabled={!zoom.fitWidth}
          onClick={() => zoom.fitWidth?.()}
        >
          <FitWidthIcon />
        </ToolbarButton>
      </div>
    </div>
  );
}

/**
 * Enter, Escape and leaving the field all end in `commit` through the blur event, so a value is
 * sent from one place only.
 */
function ZoomEditor({
  state,
  label,
  zoomTo,
}: {
  state: ZoomState;
  label: string;
  zoomTo(scale: number): void;
}) {
  const prefix = useViewerPrefix();
  // Undefined means that nothing was typed, and the field then follows the viewer's scale.
  const [draft, setDraft] = useState<string>();
  // A ref rather than state, because `blur()` runs `commit` at once, before a state change could
  // be rendered.
  const cancelled = useRef(false);

  // Without a draft nothing is sent, so merely focusing and leaving a field that shows a rounded
  // 133.33 does not change the exact scale.
  function commit(): void {
    const typed = draft === undefined || cancelled.current ? undefined : parseScale(draft);
    // Reset on every pass, or the edit after an Escape would be dropped too.
    cancelled.current = false;
    setDraft(undefined);
    if (typed === undefined) return;
    // With a maximum of 4, typing 900 gives 9 and is clamped to 4; if the scale is 4 already, no
    // call follows.
    const scale = clamp(typed, state.min, state.max);
    if (scale !== state.value) zoomTo(scale);
  }

  function leaveOnKey(event: KeyboardEvent<HTMLInputElement>): void {
    if (event.key !== 'Enter' && event.key !== 'Escape') return;
    consumeKey(event);
    // Has to be set before the blur below, which triggers `commit`.
    cancelled.current = event.key === 'Escape';
    event.currentTarget.blur();
  }

  return (
    <span className={`${prefix}__zoom-editor`}>
      <Input
        className={`${prefix}__zoom-editor-input`}
        size="small"
        aria-label={label}
        inputMode="decimal"
        maxLength={8}
        autoComplete="off"
        spellCheck={false}
        value={draft ?? percentText(state.value)}
        onChange={(event) => setDraft(event.target.value)}
        onFocus={(event) => event.target.select()}
        onKeyDown={leaveOnKey}
        onBlur={commit}
      />
      %
    </span>
  );
}

/**
 * Rounds to two decimals and drops trailing zeros: 1.1 becomes 110 and 1.33333 becomes 133.33.
 */
function percentText(scale: number): string {
  return String(Number((scale * 100).toFixed(2)));
}

/**
 * Accepts digits with an optional decimal part and percent sign, so `12.5 %` gives 0.125. Text
 * that does not match becomes NaN, which fails the comparison just as 0 does, and the result is
 * undefined.
 */
function parseScale(text: string): number | undefined {
  const percent = Number(/^(\d+(?:\.\d+)?)(?:\s*%)?$/.exec(text.trim())?.[1]);
  return percent > 0 ? percent / 100 : undefined;
}
