/**
 * Builds Markdown answers for trying out how a chat draws them: one short text that mixes many
 * constructs, and long ones made by repeating a part until a length is reached. Code blocks in
 * both go through the same helper. The long texts are functions, so a large string is built only
 * when it is asked for.
 */
const FENCE = '```';

const FLOWCHART = `flowchart LR
  A[提问 Question] --> B{In memory?}
  B -->|yes| C[Recall]
  B -->|no| D[Search resources]
  C --> E[Answer]
  D --> E`;

/**
 * Taking the fence from a constant avoids escaping three backticks inside each template literal.
 */
const fenced = (language: string, code: string): string => `${FENCE}${language}\n${code}\n${FENCE}`;

const CODE = `def recall(query: str, limit: int = 5) -> list[Hit]:
    """Return the best matches."""
    hits = index.search(query)  # sorted by score
    return [hit for hit in hits if hit.score > 0.35][:limit]`;

/**
 * Backslashes are doubled because this is a template literal: `\\[` reaches the Markdown as `\[`.
 */
export const EVERY_CONSTRUCT = `# 检索是怎样工作的

Quorindale先在**记忆**里找，再查\`halvet://resources\`。见https://example.com/a，谢谢[^1]。
Prices such as $5 and $10 stay text, while $e^{i\\pi} + 1 = 0$ is a formula.

## Steps

1. Find the files:

${fenced('bash', 'find . \\( -name "*.ts" -o -name "*.tsx" \\)')}

2. Rank them:
   - by *score*, ~~by date~~
   - by <u>depth</u>

${fenced('python', CODE)}

> A quote with a [link](https://example.com).

| 层级 | Content | Tokens |
|---|---|--:|
| L0 | 一句话摘要 | 100 |
| L1 | Overview of a directory | 2,000 |

\\[ \\operatorname{score}(q, d) = \\frac{q \\cdot d}{\\lVert q \\rVert \\, \\lVert d \\rVert} \\]

${fenced('mermaid', FLOWCHART)}

[^1]: A footnote.
`;

/**
 * Adds whole parts, so a table or code block is not cut in the middle and the result can be longer
 * than asked: parts of 30 characters and a length of 100 give 120. The part must not be empty, or
 * the loop would not end.
 */
function repeatTo(length: number, part: (index: number) => string): string {
  let text = '';
  for (let index = 1; text.length < length; index++) text += part(index);
  return text;
}

const section = (index: number) => `## 第 ${index} 节 Section

检索先在**记忆**里找，再查 \`resources\`，得分为 $s_{${index}} = q \\cdot d$。${'Each directory keeps a short abstract and a longer overview, so an agent reads only what it needs. '.repeat(3)}

- 第一层是摘要，用来判断是否相关
- The second level is an *overview* with [links](https://example.com/${index})
- 第三层才是全文

| 层级 | Content | Tokens |
|---|---|--:|
| L0 | 一句话摘要 | ${index} |
| L1 | Overview of a directory | 2,000 |
| L2 | The whole document | 40,000 |

$$
\\sum_{i=1}^{${index}} \\frac{x_i}{n}
$$

${fenced('python', CODE)}

`;

/** Long texts of the kinds that are expensive to stream. */
export const LONG_TEXTS = {
  answer: () => repeatTo(40_000, section),
  code: () =>
    fenced(
      'python',
      repeatTo(20_000, () => `${CODE}\n\n`),
    ),
  // The header stands outside the repetition, so all rows belong to one table and only they count
  // towards the length.
  table: () =>
    `| # | Name | Note |\n|---|---|---|\n${repeatTo(10_000, (index) => `| ${index} | \`file-${index}.md\` | 一句话**摘要** |\n`)}`,
  list: () => repeatTo(10_000, (index) => `- Item ${index} with \`code\` and **强调**\n`),
  document: () => repeatTo(1_000_000, section),
};
