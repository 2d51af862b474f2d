// Plain JavaScript with no other imports, because set-up runs this in a fresh clone.

/**
 * The part of Node.js's own SQLite that better-sqlite3 offers, too.
 * @typedef {object} Database
 * @property {(sql: string) => void} exec
 * @property {(sql: string) => Statement} prepare
 * @property {() => void} close
 *
 * @typedef {object} Statement
 * @property {(...parameters: Value[]) => Row | undefined} get Returns the first row.
 * @property {(...parameters: Value[]) => Row[]} all
 * @property {(...parameters: Value[]) => unknown} run
 *
 * @typedef {Record<string, unknown>} Row
 * @typedef {string | number | null} Value
 *
 * @typedef {(path: string, options: { readOnly: boolean }) => Database} OpenDatabase
 */

/**
 * Loads Node.js's own SQLite, or better-sqlite3 in versions without it. Throws if neither can be loaded.
 * @returns {Promise<OpenDatabase>}
 */
export async function loadSqlite() {
  const ownSqlite = loadOwnSqlite();
  if (ownSqlite) return (path, options) => new ownSqlite.DatabaseSync(path, options);
  const { default: Sqlite } = await import('better-sqlite3');
  // The package loads its binary only when it opens a database.
  new Sqlite(':memory:').close();
  return (path, { readOnly }) => /** @type {Database} */ (new Sqlite(path, { readonly: readOnly }));
}

/** @returns {{ DatabaseSync: new (...parameters: Parameters<OpenDatabase>) => Database } | undefined} */
function loadOwnSqlite() {
  const { emitWarning } = process;
  // Some versions print a warning that the module is experimental.
  process.emitWarning = () => {};
  try {
    return /** @type {ReturnType<typeof loadOwnSqlite>} */ (process.getBuiltinModule('node:sqlite'));
  } finally {
    process.emitWarning = emitWarning;
  }
}
