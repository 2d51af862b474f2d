export interface PreparedMarkdown {
  content: string;
  /** The destinations as the document writes them, by their placeholders in `content`. */
  destinations: ReadonlyMap<string, string>;
}

/** Whether an image destination can be shown as it is, without a loader. */
export const isInlineImage = (destination: string): boolean => /^(data:image\/|blob:)/i.test(destination);
