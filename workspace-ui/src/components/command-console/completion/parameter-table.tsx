/*
 * Draws a list of options as a table of four columns, for a command's own parameters as well as
 * its extra ones.
 */
import type { CommandOption } from '../command-list-entry';
import { useCommandLabels } from '../command-view-context';

export function ParameterTable({ rows }: { rows: readonly CommandOption[] }) {
  const labels = useCommandLabels();
  // Only a null or undefined default becomes a dash, while an empty string stays empty. The token
  // is the row key, so it must be unique within `rows`.
  return (
    <div className="kx-command-console__hint-table-frame">
      <table className="kx-command-console__hint-table">
        <thead>
          <tr>
            <th>{labels.parameter}</th>
            <th>{labels.required}</th>
            <th>{labels.description}</th>
            <th>{labels.defaultValue}</th>
          </tr>
        </thead>
        <tbody>
          {rows.map(({ token, required, description, defaultValue }) => (
            <tr key={token}>
              <td>
                <code>{token}</code>
              </td>
              <td>{required ? labels.yes : labels.no}</td>
              <td>{description}</td>
              <td>{defaultValue ?? '—'}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}
