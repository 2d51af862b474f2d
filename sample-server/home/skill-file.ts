/*
 * Renders a fixed skill text as a `SKILL.md` file under the root that the caller gives.
 */
import type { HomeFile } from './home-file';

/**
 * Each key is at once an accepted `name`, the folder name, the front matter name and the heading,
 * so renaming one moves the file too.
 */
const TEXTS = {
  'commit-message': {
    description: 'Writes a commit message from the staged changes.',
    text: 'Read `git diff --staged`. The first line says what is different for the user, the body says why.',
  },
  'pdf-tables': {
    description: '从 PDF 中提取表格，输出 CSV。',
    text: '先用 `pdftotext -layout` 取出文字，再按列宽切分。合并单元格要补全，不要留空。',
  },
  'release-train': {
    description: 'Checks whether today is a day for a release.',
    text: '工作日 10:00–16:00 可以发布，周五不发布，结算期间不发布。',
  },
};

/** The same text under several agents is one skill. */
export function skillFile(root: string, name: keyof typeof TEXTS): HomeFile {
  const { description, text } = TEXTS[name];
  return {
    path: `${root}/${name}/SKILL.md`,
    content: `---\nname: ${name}\ndescription: ${description}\n---\n\n# ${name}\n\n${text}\n`,
  };
}
