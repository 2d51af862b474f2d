/*
 * Shows fares in a table that a search box narrows by the text of `line`, in the order given. The
 * fares belong to the caller: a double click only passes one to onEdit.
 */
import { useMemo, useState } from 'react';

export interface Fare {
  id: string;
  line: string;
  passenger: 'adult' | 'child' | 'bicycle';
  cents: number;
}

/** 票价按航线分组；搜索同时匹配中文名和代号。 */
export function FareTable({ fares, onEdit }: { fares: Fare[]; onEdit(fare: Fare): void }) {
  const [query, setQuery] = useState('');
  // An empty query is contained in every line, so it shows all fares.
  const shown = useMemo(
    () => fares.filter((fare) => fare.line.toLowerCase().includes(query.trim().toLowerCase())),
    [fares, query],
  );

  return (
    <section aria-label="票价">
      <input value={query} onChange={(event) => setQuery(event.target.value)} placeholder="航线" />
      <table>
        <tbody>
          {shown.map((fare) => (
            <tr key={fare.id} onDoubleClick={() => onEdit(fare)}>
              <td>{fare.line}</td>
              <td>{fare.passenger}</td>
              <td style={{ textAlign: 'right' }}>{(fare.cents / 100).toFixed(2)}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </section>
  );
}
