/** A letter on a tile, in the place of a brand's picture. */
export function agentPicture(file: string): string {
  const letter = file[0]?.toUpperCase() ?? '?';
  const hue = [...file].reduce((sum, character) => sum + character.charCodeAt(0) * 7, 0) % 360;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 32 32"><rect width="32" height="32" rx="8" fill="hsl(${hue} 55% 45%)"/><text x="16" y="22" font-family="sans-serif" font-size="17" font-weight="600" text-anchor="middle" fill="#fff">${letter}</text></svg>`;
}
