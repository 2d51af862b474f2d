import { useMemo, useState } from 'react';
import { type SearchCallbacks, useSearchHandle } from '../../annotations/use-search-handle';
import { type Folds, NO_FOLDS, toggleFold, unfoldAncestors, visibleRows } from './json-folding';
import { findJsonHits, type JsonHit, type JsonRecord, rowsOf } from './json-records';
import type { JsonRow } from './json-rows';

interface JsonTreeInputs extends SearchCallbacks {
  /** The whole file. */
  text: string;
  records: readonly JsonRecord[];
  expandDepth: number;
  partial: boolean;
}

const EMPTY_RECORD: JsonRecord = { text: '', line: 1, rows: [] };

/** The current record, what is folded in it, and the search that moves through all records. */
export function useJsonTree({
  text,
  records,
  expandDepth,
  partial,
  onViewerStateChange,
  registerHandle,
}: JsonTreeInputs) {
  const [recordIndex, setRecordIndex] = useState(0);
  const [foldsByRecord, setFoldsByRecord] = useState<Record<number, Folds>>({});
  const setFolds = (index: number, folds: Folds) => setFoldsByRecord({ ...foldsByRecord, [index]: folds });

  // The rows of one record are shown, folded, but a copy takes the file as it stands.
  const handle = useMemo(() => ({ getText: () => text }), [text]);
  const [query, setQuery] = useState('');
  const hits = useMemo(() => findJsonHits(records, query), [records, query]);
  const total = hits.length;
  const hit =
    hits[
      useSearchHandle({
        query,
        setQuery,
        total,
        partial,
        viewMode: 'preview',
        handle,
        onViewerStateChange,
        registerHandle,
      })
    ];

  // Each hit is revealed once; after that the user may fold it away or leave its record.
  const [revealedHit, setRevealedHit] = useState<JsonHit>();
  if (hit && hit !== revealedHit) {
    const hitRows = rowsOf(records[hit.recordIndex]!);
    setRevealedHit(hit);
    setRecordIndex(hit.recordIndex);
    setFolds(
      hit.recordIndex,
      unfoldAncestors(hitRows, hit.nodeId, foldsByRecord[hit.recordIndex] ?? NO_FOLDS),
    );
  }

  const record = records[recordIndex] ?? EMPTY_RECORD;
  const rows = rowsOf(record);
  const folds = foldsByRecord[recordIndex] ?? NO_FOLDS;
  const visible = useMemo(() => visibleRows(rows, folds, expandDepth), [rows, folds, expandDepth]);
  const toggle = (row: JsonRow) => setFolds(recordIndex, toggleFold(rows, row, folds, expandDepth));

  return { record, recordIndex, setRecordIndex, rows, visible, folds, toggle, query, hit };
}
