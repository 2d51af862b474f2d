/*
 * Turns outline blocks into the XML of a Word document and packs it, with the parts it refers to,
 * into a zip archive. wordDocument maps the blocks through drawBlock, which sends text to
 * paragraph, tables to drawTable and pictures to drawPicture. Text from paragraphs, cells and the
 * footer ends up in drawText, where it is split into runs and escaped. The parts are tied together
 * by ids alone: the styles, list numbers and relationship ids written into the body must match
 * those declared in STYLES, NUMBERING and the relationships part.
 */
import {
  contentTypes,
  DRAWING,
  EMU_PER_CM,
  escapeXml,
  OFFICE_RELATIONSHIPS,
  type Picture,
  part,
  pictureFill,
  relationships,
} from './office';
import { type Block, runsOf } from './outline';
import { zip } from './zip';

/**
 * Readers compare namespace names character for character, so these can't be shortened or tidied.
 */
const WORD = 'http://schemas.openxmlformats.org/wordprocessingml/2006/main';
const DRAWING_IN_WORD = 'http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing';
const PICTURE = 'http://schemas.openxmlformats.org/drawingml/2006/picture';
/**
 * A4 is 21 cm wide, less 2.5 cm of margin on both sides.
 */
const TEXT_WIDTH_CM = 16;
// Twentieths of a point: A4 with 2.5 cm of margin.
const PAGE =
  '<w:pgSz w:w="11906" w:h="16838"/><w:pgMar w:top="1417" w:right="1417" w:bottom="1417" w:left="1417" w:header="708" w:footer="708" w:gutter="0"/>';

export function wordDocument(blocks: Block[], pictures: Picture[], footer: string): Uint8Array {
  const body = blocks.map((block) => drawBlock(block, pictures)).join('');
  const types: Record<string, string> = {
    'word/document.xml': 'wordprocessingml.document.main',
    'word/styles.xml': 'wordprocessingml.styles',
    'word/numbering.xml': 'wordprocessingml.numbering',
    'word/footer1.xml': 'wordprocessingml.footer',
  };
  // Ids follow the position in `pictures`, and drawPicture derives the same `picture0`, `picture1`
  // from that list, so both must see it in the same order.
  const media = pictures.map((picture, index) => [`picture${index}`, ['image', `media/${picture.name}`]]);
  return zip([
    contentTypes(types),
    relationships('_rels/.rels', { main: ['officeDocument', 'word/document.xml'] }),
    relationships('word/_rels/document.xml.rels', {
      styles: ['styles', 'styles.xml'],
      numbering: ['numbering', 'numbering.xml'],
      footer: ['footer', 'footer1.xml'],
      ...Object.fromEntries(media),
    }),
    part(
      'word/document.xml',
      `<w:document xmlns:w="${WORD}" xmlns:r="${OFFICE_RELATIONSHIPS}" xmlns:a="${DRAWING}"><w:body>${body}` +
        `<w:sectPr><w:footerReference w:type="default" r:id="footer"/>${PAGE}</w:sectPr></w:body></w:document>`,
    ),
    part('word/styles.xml', STYLES),
    part('word/numbering.xml', NUMBERING),
    part(
      'word/footer1.xml',
      `<w:ftr xmlns:w="${WORD}"><w:p><w:pPr><w:jc w:val="center"/></w:pPr>${drawText(`${footer} · `)}` +
        '<w:r><w:fldChar w:fldCharType="begin"/></w:r><w:r><w:instrText>PAGE</w:instrText></w:r>' +
        '<w:r><w:fldChar w:fldCharType="end"/></w:r></w:p></w:ftr>',
    ),
    ...pictures.map(({ name, content }) => ({ name: `word/media/${name}`, content })),
  ]);
}

function drawBlock(block: Block, pictures: Picture[]): string {
  switch (block.kind) {
    case 'heading':
      return paragraph(block.text, `<w:pStyle w:val="Heading${block.level}"/>`);
    case 'quote':
      return paragraph(block.text, '<w:pStyle w:val="Quote"/>');
    case 'item':
      return paragraph(
        block.text,
        `<w:numPr><w:ilvl w:val="0"/><w:numId w:val="${block.number ? NUMBERED : BULLETED}"/></w:numPr>`,
      );
    case 'table':
      return drawTable(block.rows);
    case 'picture':
      return drawPicture(pictures, block.path, block.title);
    case 'break':
      return '<w:p><w:r><w:br w:type="page"/></w:r></w:p>';
    default:
      return paragraph(block.text);
  }
}

/**
 * `properties` goes in as raw XML, while `text` is escaped by drawText.
 */
const paragraph = (text: string, properties = '') =>
  `<w:p><w:pPr>${properties}</w:pPr>${drawText(text)}</w:p>`;

/**
 * `bold` adds to the runs' own styles, so a head cell is bold throughout and keeps its italics.
 */
function drawText(text: string, bold = false): string {
  return runsOf(text)
    .map((run) => {
      const style = `${run.bold || bold ? '<w:b/>' : ''}${run.italic ? '<w:i/>' : ''}`;
      // Without `preserve`, readers may drop the spaces at the edges of a run and join
      // neighbouring words.
      return `<w:r><w:rPr>${style}</w:rPr><w:t xml:space="preserve">${escapeXml(run.text)}</w:t></w:r>`;
    })
    .join('');
}

/**
 * The first row is the head and sets the number of columns, so there must be at least one row.
 */
function drawTable(rows: string[][]): string {
  const edge = (side: string) => `<w:${side} w:val="single" w:sz="4" w:color="C5CBD6"/>`;
  const borders = ['top', 'left', 'bottom', 'right', 'insideH', 'insideV'].map(edge).join('');
  // The 9070 twentieths of a point nearly fill the 11906 - 2 × 1417 = 9072 between the margins;
  // three columns get 3023 each.
  const width = Math.round(9070 / rows[0]!.length);
  const cell = (text: string, head: boolean) =>
    `<w:tc><w:tcPr><w:tcW w:w="${width}" w:type="dxa"/>${head ? '<w:shd w:val="clear" w:fill="EEF0F4"/>' : ''}</w:tcPr>` +
    `<w:p><w:pPr><w:spacing w:before="60" w:after="60"/></w:pPr>${drawText(text, head)}</w:p></w:tc>`;
  // The empty paragraph at the end separates this table from one that follows directly, which Word
  // would otherwise join to it.
  return (
    `<w:tbl><w:tblPr><w:tblW w:w="9070" w:type="dxa"/><w:tblBorders>${borders}</w:tblBorders></w:tblPr>` +
    `<w:tblGrid>${rows[0]!.map(() => `<w:gridCol w:w="${width}"/>`).join('')}</w:tblGrid>` +
    rows.map((row, index) => `<w:tr>${row.map((text) => cell(text, index === 0)).join('')}</w:tr>`).join('') +
    '</w:tbl><w:p/>'
  );
}

function drawPicture(pictures: Picture[], path: string, title: string): string {
  // A block's path may hold directories, so only its end is compared. The first match wins, and
  // there must be one, since the size is read from it.
  const index = pictures.findIndex(({ name }) => path.endsWith(name));
  const picture = pictures[index]!;
  const width = TEXT_WIDTH_CM * EMU_PER_CM;
  // Keeps the proportions: 1280 × 800 pixels become 16 × 10 cm.
  const height = Math.round((width * picture.height) / picture.width);
  // Drawing ids count from 1 here, relationship ids from 0.
  const named = `id="${index + 1}" name="${escapeXml(title)}"`;
  return (
    '<w:p><w:r><w:drawing>' +
    `<wp:inline xmlns:wp="${DRAWING_IN_WORD}"><wp:extent cx="${width}" cy="${height}"/><wp:docPr ${named}/>` +
    `<a:graphic><a:graphicData uri="${PICTURE}"><pic:pic xmlns:pic="${PICTURE}">` +
    `<pic:nvPicPr><pic:cNvPr ${named}/><pic:cNvPicPr/></pic:nvPicPr>${pictureFill('pic', `picture${index}`)}` +
    `<pic:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="${width}" cy="${height}"/></a:xfrm>` +
    '<a:prstGeom prst="rect"><a:avLst/></a:prstGeom></pic:spPr></pic:pic></a:graphicData></a:graphic></wp:inline>' +
    '</w:drawing></w:r></w:p>'
  );
}

/**
 * Paragraphs refer to a style by `id`; `name` is what Word shows and by which it recognises its
 * built-in styles.
 */
const style = (id: string, name: string, paragraphStyle: string, runStyle: string) =>
  `<w:style w:type="paragraph" w:styleId="${id}"><w:name w:val="${name}"/><w:basedOn w:val="Normal"/>` +
  `<w:pPr>${paragraphStyle}</w:pPr><w:rPr>${runStyle}</w:rPr></w:style>`;

/**
 * Higher levels get more space above: 400, 320 and 240 twentieths of a point for levels 1 to 3.
 * Outline levels count from 0, hence the subtraction.
 */
const heading = (level: number, halfPoints: number) =>
  style(
    `Heading${level}`,
    `heading ${level}`,
    `<w:keepNext/><w:spacing w:before="${480 - level * 80}" w:after="120"/><w:outlineLvl w:val="${level - 1}"/>`,
    `<w:b/><w:color w:val="155A7D"/><w:sz w:val="${halfPoints}"/>`,
  );

/**
 * Built while the module loads, so `style` and `heading` must be defined above it. Headings have
 * styles for levels 1 to 3.
 */
const STYLES =
  `<w:styles xmlns:w="${WORD}"><w:docDefaults><w:rPrDefault><w:rPr>` +
  '<w:rFonts w:ascii="Arial" w:hAnsi="Arial" w:eastAsia="Noto Sans CJK SC"/><w:sz w:val="21"/><w:lang w:val="en-GB" w:eastAsia="zh-CN"/>' +
  '</w:rPr></w:rPrDefault><w:pPrDefault><w:pPr><w:spacing w:after="120" w:line="320" w:lineRule="auto"/></w:pPr></w:pPrDefault></w:docDefaults>' +
  '<w:style w:type="paragraph" w:default="1" w:styleId="Normal"><w:name w:val="Normal"/></w:style>' +
  heading(1, 40) +
  heading(2, 28) +
  heading(3, 24) +
  style(
    'Quote',
    'Quote',
    '<w:pBdr><w:left w:val="single" w:sz="18" w:space="10" w:color="FFD772"/></w:pBdr><w:ind w:left="240"/>',
    '<w:color w:val="5A6170"/>',
  ) +
  '</w:styles>';

/**
 * Each id names both an abstract definition and the `w:num` entry that drawBlock refers to.
 */
const BULLETED = 1;
const NUMBERED = 2;
/**
 * Defines a single level, as drawBlock puts list items on level 0. Word replaces `%1` by the
 * item's count.
 */
const list = (id: number, format: string, text: string) =>
  `<w:abstractNum w:abstractNumId="${id}"><w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="${format}"/>` +
  `<w:lvlText w:val="${text}"/><w:pPr><w:ind w:left="480" w:hanging="360"/></w:pPr></w:lvl></w:abstractNum>`;
/**
 * The schema wants the abstract definitions before the `w:num` entries that point to them.
 */
const NUMBERING =
  `<w:numbering xmlns:w="${WORD}">${list(BULLETED, 'bullet', '•')}${list(NUMBERED, 'decimal', '%1.')}` +
  [BULLETED, NUMBERED]
    .map((id) => `<w:num w:numId="${id}"><w:abstractNumId w:val="${id}"/></w:num>`)
    .join('') +
  '</w:numbering>';
