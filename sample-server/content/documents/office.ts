import type { ZipEntry } from './zip';

export interface Picture {
  name: string;
  content: Uint8Array;
  width: number;
  height: number;
}

/** English Metric Units, the unit of length in Office formats. */
export const EMU_PER_CM = 360_000;

const DECLARATION = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';
const RELATIONSHIPS = 'http://schemas.openxmlformats.org/package/2006/relationships';
export const OFFICE_RELATIONSHIPS = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
export const DRAWING = 'http://schemas.openxmlformats.org/drawingml/2006/main';

export const part = (name: string, xml: string): ZipEntry => ({ name, content: DECLARATION + xml });

/** `targets`: relationship id to kind and target. */
export function relationships(
  name: string,
  targets: Record<string, [kind: string, target: string]>,
): ZipEntry {
  const each = Object.entries(targets).map(
    ([id, [kind, target]]) =>
      `<Relationship Id="${id}" Type="${OFFICE_RELATIONSHIPS}/${kind}" Target="${target}"/>`,
  );
  return part(name, `<Relationships xmlns="${RELATIONSHIPS}">${each.join('')}</Relationships>`);
}

/** `types`: part name to the end of its content type. */
export function contentTypes(types: Record<string, string>): ZipEntry {
  const each = Object.entries(types).map(
    ([name, type]) =>
      `<Override PartName="/${name}" ContentType="application/vnd.openxmlformats-officedocument.${type}+xml"/>`,
  );
  return part(
    '[Content_Types].xml',
    '<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">' +
      '<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>' +
      '<Default Extension="xml" ContentType="application/xml"/>' +
      `<Default Extension="jpg" ContentType="image/jpeg"/>${each.join('')}</Types>`,
  );
}

export const escapeXml = (text: string) =>
  text.replace(/&/g, '&amp;').replace(/</g, '&lt;').replace(/>/g, '&gt;').replace(/"/g, '&quot;');

/**
 * Embeds a picture, the same way in all three formats. `prefix` is the namespace of the enclosing element.
 */
export function pictureFill(prefix: string, relationship: string): string {
  return `<${prefix}:blipFill><a:blip r:embed="${relationship}"/><a:stretch><a:fillRect/></a:stretch></${prefix}:blipFill>`;
}
