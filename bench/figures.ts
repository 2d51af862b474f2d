export function report(title: string, figures: string): void {
  console.log(`${title.padEnd(20)}${figures}`);
}

export function median(values: number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!;
}
