export const isPackFileName = (name: string): boolean => /\.kxpack$/i.test(name);

/** A pack is a ZIP archive, whatever its name says. */
export async function hasZipMagic(file: Blob): Promise<boolean> {
  const [a, b, c, d] = new Uint8Array(await file.slice(0, 4).arrayBuffer());
  return a === 0x50 && b === 0x4b && c === 0x03 && d === 0x04;
}
