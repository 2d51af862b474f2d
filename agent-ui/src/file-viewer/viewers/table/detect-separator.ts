import { delimitedRecords, type Separator } from './delimited-records';

const SEPARATORS = [',', ';', '\t'] as const;
const SAMPLE_LENGTH = 65_536;
const SAMPLE_RECORDS = 20;

/** Returns what separates the fields of a CSV file. Where the comma is the decimal mark, it's the semicolon. */
export function detectSeparator(text: string): Separator {
  const sample = text.slice(0, SAMPLE_LENGTH);
  const candidates = SEPARATORS.filter((separator) => splitsEvenly(sample, separator));
  const [first = ',', second] = candidates;
  return first === ',' && second && hasOnlyDecimalCommas(sample) ? second : first;
}

/** Whether all of the first records have the same number of fields, and more than one. */
function splitsEvenly(sample: string, separator: Separator): boolean {
  const counts = new Set(firstRecords(sample, separator).map((fields) => fields.length));
  return counts.size === 1 && !counts.has(1);
}

function hasOnlyDecimalCommas(sample: string): boolean {
  const records = firstRecords(sample, ',');
  return records.every((fields) =>
    fields.every(
      (field, index) =>
        (index === 0 || /^\d/.test(field)) && (index === fields.length - 1 || /\d$/.test(field)),
    ),
  );
}

function firstRecords(sample: string, separator: Separator): string[][] {
  const records: string[][] = [];
  const isCutOff = sample.length === SAMPLE_LENGTH;
  for (const fields of delimitedRecords(sample, separator, isCutOff)) {
    // A blank line has no fields to count.
    if (fields.length > 1 || fields[0]) records.push(fields);
    if (records.length === SAMPLE_RECORDS) break;
  }
  return records;
}
