/*
 * Writes a PowerPoint presentation as a zip of XML parts. `slideShow` splits the blocks into
 * slides, then emits the fixed parts (master, layout, theme) and, for every slide, its drawing and
 * its relationships. `drawSlide` chooses what to show and hands positions in centimetres to the
 * shape functions, which return XML strings; `emu` converts lengths just before they are written.
 * The parts refer to each other by path and by relationship id, so a renamed path or id has to
 * change in the content types, the relationships and the XML that uses it.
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

const PRESENTATION = 'http://schemas.openxmlformats.org/presentationml/2006/main';
/**
 * Every root element that uses these prefixes has to declare them, so slides, master, layout and
 * presentation share this string.
 */
const NAMESPACES = `xmlns:p="${PRESENTATION}" xmlns:a="${DRAWING}" xmlns:r="${OFFICE_RELATIONSHIPS}"`;
const WIDTH_CM = 33.867;
const HEIGHT_CM = 19.05;
const MARGIN_CM = 2;

/** One slide for each part of the outline between breaks; the first one is the title slide. */
export function slideShow(blocks: Block[], pictures: Picture[]): Uint8Array {
  const slides = splitAtBreaks(blocks);
  const numbers = slides.map((_, index) => index + 1);
  // Slide ids start at 256, the lowest value the format allows. The `r:id` values must equal the
  // keys given to the presentation's relationships below.
  const ids = numbers.map((number) => `<p:sldId id="${255 + number}" r:id="slide${number}"/>`).join('');
  return zip([
    contentTypes({
      'ppt/presentation.xml': 'presentationml.presentation.main',
      'ppt/slideMasters/slideMaster1.xml': 'presentationml.slideMaster',
      'ppt/slideLayouts/slideLayout1.xml': 'presentationml.slideLayout',
      'ppt/theme/theme1.xml': 'theme',
      ...Object.fromEntries(numbers.map((n) => [`ppt/slides/slide${n}.xml`, 'presentationml.slide'])),
    }),
    relationships('_rels/.rels', { main: ['officeDocument', 'ppt/presentation.xml'] }),
    relationships('ppt/_rels/presentation.xml.rels', {
      master: ['slideMaster', 'slideMasters/slideMaster1.xml'],
      theme: ['theme', 'theme/theme1.xml'],
      ...Object.fromEntries(numbers.map((n) => [`slide${n}`, ['slide', `slides/slide${n}.xml`]])),
    }),
    part(
      'ppt/presentation.xml',
      `<p:presentation ${NAMESPACES}><p:sldMasterIdLst><p:sldMasterId id="2147483648" r:id="master"/></p:sldMasterIdLst>` +
        `<p:sldIdLst>${ids}</p:sldIdLst><p:sldSz cx="${emu(WIDTH_CM)}" cy="${emu(HEIGHT_CM)}"/>` +
        '<p:notesSz cx="6858000" cy="9144000"/></p:presentation>',
    ),
    relationships('ppt/slideMasters/_rels/slideMaster1.xml.rels', {
      layout: ['slideLayout', '../slideLayouts/slideLayout1.xml'],
      theme: ['theme', '../theme/theme1.xml'],
    }),
    part('ppt/slideMasters/slideMaster1.xml', MASTER),
    relationships('ppt/slideLayouts/_rels/slideLayout1.xml.rels', {
      master: ['slideMaster', '../slideMasters/slideMaster1.xml'],
    }),
    part('ppt/slideLayouts/slideLayout1.xml', LAYOUT),
    part('ppt/theme/theme1.xml', THEME),
    ...slides.flatMap((slide, index) => [
      relationships(`ppt/slides/_rels/slide${index + 1}.xml.rels`, {
        layout: ['slideLayout', '../slideLayouts/slideLayout1.xml'],
        ...Object.fromEntries(pictures.map(({ name }, n) => [`picture${n}`, ['image', `../media/${name}`]])),
      }),
      part(`ppt/slides/slide${index + 1}.xml`, drawSlide(slide, pictures, index === 0)),
    ]),
    ...pictures.map(({ name, content }) => ({ name: `ppt/media/${name}`, content })),
  ]);
}

/**
 * Begins with one empty slide, so n breaks give n + 1 slides. A break at the very start would
 * leave the title slide empty.
 */
function splitAtBreaks(blocks: Block[]): Block[][] {
  const slides: Block[][] = [[]];
  for (const block of blocks) {
    if (block.kind === 'break') slides.push([]);
    else slides.at(-1)!.push(block);
  }
  return slides;
}

function drawSlide(blocks: Block[], pictures: Picture[], isTitle: boolean): string {
  // `find` takes the first picture and the first table, so a slide shows at most one of each.
  const picture = blocks.find((block) => block.kind === 'picture');
  const table = blocks.find((block) => block.kind === 'table');
  // Picks paragraphs, quotes and items by their `text` field. Headings have one too but go into
  // their own box, joined by spaces if there are several.
  const lines = blocks.flatMap((block) => ('text' in block && block.kind !== 'heading' ? [block] : []));
  const heading = blocks.flatMap((block) => (block.kind === 'heading' ? [block.text] : [])).join(' ');
  const full = WIDTH_CM - 2 * MARGIN_CM;
  const colour = isTitle ? 'FFFFFF' : '1B1F2B';
  // Shape ids must be unique within a slide: the enclosing group has 1, the two text boxes 2 and
  // 3, the table 4 and the picture 5. With a picture the text box narrows to about 13.9 cm, which
  // leaves a gap of 1 cm before the picture at mid-slide.
  const shapes = [
    textBox(2, heading, { x: MARGIN_CM, y: isTitle ? 6.5 : 1.4, width: full, height: 2.4 }, [
      drawLine(heading, { points: isTitle ? 48 : 32, bold: true, colour }),
    ]),
    textBox(
      3,
      'Text',
      { x: MARGIN_CM, y: isTitle ? 9.6 : 4.6, width: picture ? full / 2 - 1 : full, height: 11 },
      lines.map((line) => drawLine(line.text, { points: 22, colour, bullet: line.kind === 'item' })),
    ),
  ];
  if (table) shapes.push(drawTable(4, table.rows, full));
  if (picture) shapes.push(drawPicture(5, pictures, picture.path, picture.title));
  const background = isTitle
    ? '<p:bg><p:bgPr><a:solidFill><a:srgbClr val="155A7D"/></a:solidFill><a:effectLst/></p:bgPr></p:bg>'
    : '';
  return `<p:sld ${NAMESPACES}><p:cSld>${background}${shapeTree(shapes.join(''))}</p:cSld></p:sld>`;
}

interface Frame {
  x: number;
  y: number;
  width: number;
  height: number;
}

/**
 * A text body needs at least one paragraph, so an empty list of lines, as on a slide with just a
 * heading, falls back to an empty one.
 */
function textBox(id: number, name: string, frame: Frame, lines: string[]): string {
  return (
    `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="${escapeXml(name)}"/><p:cNvSpPr txBox="1"/><p:nvPr/></p:nvSpPr>` +
    `<p:spPr>${place('a', frame)}<a:prstGeom prst="rect"><a:avLst/></a:prstGeom></p:spPr>` +
    `<p:txBody><a:bodyPr wrap="square"/><a:lstStyle/>${lines.join('') || '<a:p/>'}</p:txBody></p:sp>`
  );
}

interface LineStyle {
  points: number;
  colour: string;
  bold?: boolean;
  bullet?: boolean;
}

/**
 * Font sizes are written in hundredths of a point, so 22 becomes 2200. `bold` applies to the whole
 * line, while a run's own flag makes only that run bold.
 */
function drawLine(text: string, { points, colour, bold, bullet }: LineStyle): string {
  const runs = runsOf(text).map(
    (run) =>
      `<a:r><a:rPr lang="zh-CN" sz="${points * 100}"${bold || run.bold ? ' b="1"' : ''}>` +
      `<a:solidFill><a:srgbClr val="${colour}"/></a:solidFill></a:rPr><a:t>${escapeXml(run.text)}</a:t></a:r>`,
  );
  // The negative indent cancels the left margin for the first line, so the bullet sits at the edge
  // and wrapped lines align with the text after it.
  const indent = bullet
    ? '<a:pPr marL="342900" indent="-342900"><a:spcAft><a:spcPts val="1200"/></a:spcAft><a:buChar char="•"/></a:pPr>'
    : '';
  return `<a:p>${indent}${runs.join('')}</a:p>`;
}

/**
 * The first row is the head and also sets the number of columns, so the table needs at least one
 * row and the others should have as many cells. Three columns over 29.867 cm are 3,584,040 units
 * each.
 */
function drawTable(id: number, rows: string[][], width: number): string {
  const column = emu(width / rows[0]!.length);
  const cell = (text: string, head: boolean) =>
    `<a:tc><a:txBody><a:bodyPr/><a:lstStyle/>${drawLine(text, { points: 20, bold: head, colour: head ? 'FFFFFF' : '1B1F2B' })}</a:txBody>` +
    `<a:tcPr anchor="ctr"><a:solidFill><a:srgbClr val="${head ? '155A7D' : 'F7F8FA'}"/></a:solidFill></a:tcPr></a:tc>`;
  const frame = { x: MARGIN_CM, y: 4.8, width, height: rows.length * 1.5 };
  return (
    `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="${id}" name="Table"/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr>` +
    `${place('p', frame)}<a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/table"><a:tbl><a:tblPr firstRow="1"/>` +
    `<a:tblGrid>${rows[0]!.map(() => `<a:gridCol w="${column}"/>`).join('')}</a:tblGrid>` +
    rows
      .map(
        (row, index) => `<a:tr h="${emu(1.5)}">${row.map((text) => cell(text, index === 0)).join('')}</a:tr>`,
      )
      .join('') +
    '</a:tbl></a:graphicData></a:graphic></p:graphicFrame>'
  );
}

/**
 * Finds the picture by the end of its path, so a path with folders matches a bare file name. The
 * picture must be in the list: without a match the index is -1 and reading its size throws. The
 * index also forms the relationship id, which works because every slide's relationships list all
 * pictures in the same order.
 */
function drawPicture(id: number, pictures: Picture[], path: string, title: string): string {
  const index = pictures.findIndex(({ name }) => path.endsWith(name));
  const { width, height } = pictures[index]!;
  // Fills the right half up to the margin and keeps the proportions: a picture of 600 by 300
  // pixels becomes about 14.93 by 7.47 cm.
  const shown = WIDTH_CM / 2 - MARGIN_CM;
  const frame = { x: WIDTH_CM / 2, y: 4.8, width: shown, height: (shown * height) / width };
  return (
    `<p:pic><p:nvPicPr><p:cNvPr id="${id}" name="${escapeXml(title)}"/><p:cNvPicPr/><p:nvPr/></p:nvPicPr>` +
    `${pictureFill('p', `picture${index}`)}<p:spPr>${place('a', frame)}<a:prstGeom prst="rect"><a:avLst/></a:prstGeom></p:spPr></p:pic>`
  );
}

/**
 * Rounded because the format takes whole units only.
 */
const emu = (cm: number) => Math.round(cm * EMU_PER_CM);

/**
 * The element's namespace depends on its parent: `p` directly inside a graphic frame, `a` inside
 * shape properties.
 */
const place = (prefix: string, { x, y, width, height }: Frame) =>
  `<${prefix}:xfrm><a:off x="${emu(x)}" y="${emu(y)}"/><a:ext cx="${emu(width)}" cy="${emu(height)}"/></${prefix}:xfrm>`;

const shapeTree = (shapes: string) =>
  '<p:spTree><p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr/>' +
  `${shapes}</p:spTree>`;

const COLOUR_MAP =
  '<p:clrMap bg1="lt1" tx1="dk1" bg2="lt2" tx2="dk2" accent1="accent1" accent2="accent2" accent3="accent3" ' +
  'accent4="accent4" accent5="accent5" accent6="accent6" hlink="hlink" folHlink="folHlink"/>';
/**
 * The background's `bg1` goes through the colour map to `lt1` in the theme, which is white. The
 * title slide covers it with its own fill.
 */
const MASTER =
  `<p:sldMaster ${NAMESPACES}><p:cSld><p:bg><p:bgRef idx="1001"><a:schemeClr val="bg1"/></p:bgRef></p:bg>${shapeTree('')}</p:cSld>` +
  `${COLOUR_MAP}<p:sldLayoutIdLst><p:sldLayoutId id="2147483649" r:id="layout"/></p:sldLayoutIdLst></p:sldMaster>`;
const LAYOUT = `<p:sldLayout ${NAMESPACES} type="blank"><p:cSld name="Blank">${shapeTree('')}</p:cSld></p:sldLayout>`;

/**
 * The schema fixes the order of these elements, and `Object.entries` keeps the order written here,
 * so don't sort the keys.
 */
const COLOURS = {
  dk1: '1B1F2B',
  lt1: 'FFFFFF',
  dk2: '155A7D',
  lt2: 'EEF0F4',
  accent1: '155A7D',
  accent2: 'FFD772',
  accent3: '3F7D58',
  accent4: 'B8342F',
  accent5: '4646E0',
  accent6: '8C5200',
  hlink: '4646E0',
  folHlink: '7A3BB8',
};
const FONT = '<a:latin typeface="Arial"/><a:ea typeface="Noto Sans CJK SC"/><a:cs typeface=""/>';
/**
 * The format requires at least three entries in each style list of a theme, so one plain style is
 * repeated.
 */
const three = (element: string) => element.repeat(3);
/**
 * `phClr` stands for the colour of whichever shape uses the style.
 */
const FILL = '<a:solidFill><a:schemeClr val="phClr"/></a:solidFill>';
const THEME =
  `<a:theme xmlns:a="${DRAWING}" name="Skerryway"><a:themeElements><a:clrScheme name="Skerryway">` +
  Object.entries(COLOURS)
    .map(([name, value]) => `<a:${name}><a:srgbClr val="${value}"/></a:${name}>`)
    .join('') +
  `</a:clrScheme><a:fontScheme name="Skerryway"><a:majorFont>${FONT}</a:majorFont><a:minorFont>${FONT}</a:minorFont></a:fontScheme>` +
  `<a:fmtScheme name="Skerryway"><a:fillStyleLst>${three(FILL)}</a:fillStyleLst><a:lnStyleLst>${three(`<a:ln w="6350">${FILL}</a:ln>`)}</a:lnStyleLst>` +
  `<a:effectStyleLst>${three('<a:effectStyle><a:effectLst/></a:effectStyle>')}</a:effectStyleLst><a:bgFillStyleLst>${three(FILL)}</a:bgFillStyleLst>` +
  '</a:fmtScheme></a:themeElements></a:theme>';
