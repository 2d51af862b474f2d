/** A line of `messages.jsonl`: what was posted, with an id and a time. */
export interface StoredMessage {
  id: string;
  role: string;
  content?: string;
  parts?: { type: string; text?: string }[];
  created_at: string;
}

export function textOf({ content, parts }: StoredMessage): string {
  return content ?? (parts ?? []).map(({ text }) => text ?? '').join('\n');
}
