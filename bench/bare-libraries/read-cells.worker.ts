import { read } from '@e965/xlsx';

self.onmessage = ({ data }: MessageEvent<ArrayBuffer>) => {
  const workbook = read(data, { dense: true, cellNF: true, cellStyles: true });
  const rows = workbook.Sheets[workbook.SheetNames[0]!]!['!data']!;
  self.postMessage({ rowCount: rows.length, cellData: rows.map((row) => row.map(({ v }) => ({ v }))) });
};
