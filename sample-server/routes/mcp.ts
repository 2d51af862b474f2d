/*
 * Answers Model Context Protocol requests, which arrive as JSON-RPC messages at one address. The
 * route handles the handshake, the list of tools and tool calls, and wraps each reply with the
 * request's ID. Tool calls go to callTool, which works on the caller's own files. An unknown
 * method gives a JSON-RPC error, while a failing tool gives an ordinary result marked with
 * isError.
 */
import { PRODUCT_SETTINGS } from '@config/product.config';
import { fieldsOf, textField } from '@shared/untyped-input';
import { json } from '../http/answer';
import { bodyFields } from '../http/call';
import { Refusal } from '../http/refusal';
import { post } from '../http/route';
import type { UserFiles } from '../tree/user-files';
import type { RestRoute } from './rest-call';

const TOOLS = [
  {
    name: 'health',
    description: 'Whether the server works',
    inputSchema: { type: 'object', properties: {} },
  },
  {
    name: 'list',
    description: 'The content of a directory',
    inputSchema: { type: 'object', properties: { uri: { type: 'string' } }, required: ['uri'] },
  },
];

/** The tools that a newly connected agent is asked to try. */
export function mcpRoutes(): RestRoute[] {
  return [
    post('/mcp', (call) => {
      const { id, method, params } = bodyFields(call);
      // A notification has no id and gets no response.
      if (id === undefined) return { status: 202, headers: {}, body: '' };
      const reply = (body: object) => json({ jsonrpc: '2.0', id, ...body });
      if (method === 'initialize') {
        // The client's protocol version is echoed back, and the fixed one is used only if the
        // client names none.
        return reply({
          result: {
            protocolVersion: fieldsOf(params).protocolVersion ?? '2025-03-26',
            capabilities: { tools: {} },
            serverInfo: { name: 'quorindale-sample', version: PRODUCT_SETTINGS.version },
          },
        });
      }
      if (method === 'tools/list') return reply({ result: { tools: TOOLS } });
      if (method !== 'tools/call')
        return reply({ error: { code: -32601, message: `No such method: ${method}` } });
      return reply({ result: callTool(call.files, fieldsOf(params)) });
    }),
  ];
}

function callTool(files: UserFiles, call: Record<string, unknown>) {
  const answer = (text: string, isError = false) => ({ content: [{ type: 'text', text }], isError });
  if (call.name === 'health') return answer('ok');
  if (call.name !== 'list') return answer(`No such tool: ${call.name}`, true);
  try {
    // Without a uri the root is listed, although the schema marks the field as required.
    const uri = textField(fieldsOf(call.arguments), 'uri') ?? 'halvet://';
    return answer(files.children(files.locate(uri)).join('\n'));
  } catch (error) {
    // A refusal, such as one for a bad address, becomes text that the agent can read and react to.
    // Other errors are thrown on, so that a fault in the server is not disguised as a tool result.
    if (error instanceof Refusal) return answer(error.message, true);
    throw error;
  }
}
