import type { Memory } from './session';

const SUMMARY_LENGTH = 160;

/**
 * Builds the block that the memory plug-in injects before a prompt: the best hit in full, the others
 * summarised.
 */
export function recallBlock(memories: Memory[]): string {
  const elements = memories.map(({ uri, text }, index) => {
    const type = /\/memories\/(\w+)\//.exec(uri)?.[1] ?? (uri.includes('/skills/') ? 'skills' : 'resources');
    const attributes = `uri="${uri}" type="${type}" score="${scoreOf(index)}"`;
    return index === 0
      ? `<memory ${attributes} detail="overview">\n${text}\n</memory>`
      : `<memory ${attributes} detail="abstract">${summaryOf(text)}</memory>`;
  });
  return `<quorindale-context source="user-prompt">\n${elements.join('\n')}\n</quorindale-context>`;
}

/** The shorter form, which names each source at the end of its line. */
export function digestBlock(memories: Memory[]): string {
  const lines = memories.map(({ uri, text }) => `- ${summaryOf(text).replace(/[。.]$/, '')}。来源：${uri}`);
  return `<quorindale-context>\nQuorindale memory digest:\n${lines.join('\n')}\n</quorindale-context>`;
}

/** A block of bare URIs, for agents that read the memories themselves. */
export function addressBlock(memories: Memory[]): string {
  return `<quorindale-context>\nRelevant: ${memories.map(({ uri }) => uri).join(' , ')}\n</quorindale-context>`;
}

export function sessionStartBlock(profile: Memory): string {
  return `<quorindale-context source="startup">\n${profile.text}\n</quorindale-context>`;
}

export const scoreOf = (index: number) => Number((0.91 - index * 0.08).toFixed(2));

function summaryOf(text: string): string {
  const body = text.replace(/^---\n[\s\S]*?\n---\n/, '').replace(/^#.*\n/, '');
  return body.replace(/\s+/g, ' ').trim().slice(0, SUMMARY_LENGTH);
}
