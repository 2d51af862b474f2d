/** The tools with which the product's own MCP server reads and writes memory. */
export const KX_MCP_TOOL_NAMES: ReadonlySet<string> = new Set([
  'quorindale_add_resource',
  'quorindale_find',
  'quorindale_list',
  'quorindale_read',
  'quorindale_remember',
  'quorindale_search',
  'quorindale_write',
  'read_quorindale_session_context',
]);

export const KX_MCP_WRITE_TOOLS: ReadonlySet<string> = new Set([
  'quorindale_add_resource',
  'quorindale_remember',
  'quorindale_write',
]);
