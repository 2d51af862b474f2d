import { type Fields, fieldsOf, isRecord, textField } from '@shared/untyped-input';

const LABEL_CHARS = 32;

export interface MessageContent {
  text: string;
  toolUses: number;
  /** The sub-agents that the message starts, each once. */
  subagentNames: string[];
}

export function extractTextFromContent(content: unknown): MessageContent {
  if (typeof content === 'string') return { text: content, toolUses: 0, subagentNames: [] };
  const texts: string[] = [];
  const subagentNames = new Set<string>();
  let toolUses = 0;
  for (const block of Array.isArray(content) ? content : []) {
    const text = isRecord(block) ? block.text : block;
    if (typeof text === 'string' && text.trim()) texts.push(text);
    if (isRecord(block) && (block.type === 'tool_use' || block.type === 'toolCall')) {
      toolUses++;
      if (isSubagentTool(block.name)) subagentNames.add(subagentLabel(block.name, fieldsOf(block.input)));
    }
  }
  subagentNames.delete('');
  return { text: texts.join('\n'), toolUses, subagentNames: [...subagentNames] };
}

export function isSubagentTool(name: unknown): name is 'Agent' | 'Task' {
  return name === 'Agent' || name === 'Task';
}

export function subagentLabel(toolName: string, input: Fields): string {
  return (
    textField(input, 'subagent_type') ?? textField(input, 'description')?.slice(0, LABEL_CHARS) ?? toolName
  );
}

/** Extracts a hook's output from whichever field of the record holds it. */
export function extractAttachmentText(record: Fields): { hookEvent: string; text: string } {
  const attachment = fieldsOf(record.attachment);
  const candidates = [attachment.content, attachment.stdout, record.rendered];
  const texts = candidates.map((candidate) => extractTextFromContent(candidate).text);
  return {
    hookEvent: textField(attachment, 'hookEvent') ?? textField(attachment, 'hookName') ?? '',
    text: texts.find((text) => text.trim()) ?? '',
  };
}
