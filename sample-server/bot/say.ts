/** Chooses between an English and a Chinese text. */
export type Say = (english: string, chinese: string) => string;

export function inLanguageOf(question: string): Say {
  const chinese = /[\u4e00-\u9fff]/.test(question);
  return (english, otherwise) => (chinese ? otherwise : english);
}
