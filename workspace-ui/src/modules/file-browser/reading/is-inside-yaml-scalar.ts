import { parseAllDocuments, visit, type YAMLError } from 'yaml';

/** Whether one well-formed scalar of the YAML text spans the whole range. */
export function isInsideYamlScalar(text: string, start: number, end: number): boolean {
  let isInside = false;
  // Only lone CRs are replaced, so the offsets stay valid.
  for (const document of parseAllDocuments(text.replace(/\r(?!\n)/g, '\n'))) {
    visit(document, {
      Scalar(_, { range }) {
        if (!range || range[0] > start || range[1] < end) return;
        isInside ||= !document.errors.some((error) => overlaps(error, range[0], range[1]));
      },
    });
  }
  return isInside;
}

function overlaps({ pos: [from, to], code }: YAMLError, start: number, end: number): boolean {
  // A missing closing quote is reported just behind the scalar.
  return from === end ? code === 'MISSING_CHAR' : from < end && to > start;
}
