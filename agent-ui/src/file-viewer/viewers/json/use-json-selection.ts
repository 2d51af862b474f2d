import { useEscapeLayer } from '@ui-base/controls/floating/escape-layers';
import { useEffect, useEffectEvent, useState } from 'react';
import { plainRects, rangeClientRects, textOffsetsOfRange } from '../../annotations/dom-text';
import { selectedRangeIn } from '../../annotations/use-selection-emitter';
import type { EmitSelection } from '../../viewer-selection';
import { type JsonRecord, rowsOf } from './json-records';
import type { JsonRow } from './json-rows';
import { entryOf, type JsonTarget, jsonSelectionPayload } from './json-selection';
import { decodedOffset } from './json-strings';

interface JsonSelectionInputs {
  record: JsonRecord;
  /** Given for JSON Lines only. */
  recordIndex: number | undefined;
  fileType: string;
  emitSelection: EmitSelection | undefined;
}

/** Selects a key, a value or a part of a string. Selecting the same thing again clears the selection. */
export function useJsonSelection({ record, recordIndex, fileType, emitSelection }: JsonSelectionInputs) {
  const [selected, setSelected] = useState<{ entry: JsonRow; target: JsonTarget }>();

  function clear(): boolean {
    if (!selected) return false;
    setSelected(undefined);
    emitSelection?.(null);
    document.getSelection()?.removeAllRanges();
    return true;
  }

  /** `dragged` says that the pointer moved between press and release. */
  function select(row: JsonRow, target: JsonTarget, element: Element, dragged: boolean): void {
    const entry = entryOf(rowsOf(record), row);
    const fragment = selectedFragment(entry, element);
    if (!fragment && dragged && entry.kind === 'string') return;
    if (!fragment && selected?.entry === entry && selected.target === target) {
      clear();
      return;
    }
    const payload = jsonSelectionPayload(record, recordIndex, entry, target, fragment?.range);
    if (!payload) return;
    const rects = fragment?.rects.length ? fragment.rects : plainRects(element.getClientRects());
    emitSelection?.({ anchor: { rects }, fileType, payload, viewMode: 'preview' });
    setSelected({ entry, target });
  }

  function isSelected({ valueOffset }: JsonRow): boolean {
    const entry = selected?.entry;
    return (
      entry !== undefined &&
      valueOffset >= entry.valueOffset &&
      valueOffset < entry.valueOffset + entry.valueLength
    );
  }

  useEscapeLayer(selected !== undefined, clear);
  const clearOnLeaving = useEffectEvent(clear);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another record ends the selection
  useEffect(() => void clearOnLeaving(), [record]);

  return { select, clear, isSelected };
}

/** The part of a string value that the user has marked, in offsets of the decoded string. */
function selectedFragment(entry: JsonRow, element: Element) {
  const content = element.querySelector('[data-json-string]');
  const marked = content && selectedRangeIn(content);
  const offsets = marked && textOffsetsOfRange(content, marked);
  if (!offsets) return undefined;
  const source = entry.valuePreview?.slice(1, -1) ?? '';
  const start = decodedOffset(source, offsets.start);
  const end = decodedOffset(source, offsets.end);
  if (start === undefined || end === undefined || end <= start) return undefined;
  return { range: { start, end }, rects: rangeClientRects(marked) };
}
