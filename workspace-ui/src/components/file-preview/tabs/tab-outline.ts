/** The selected tab's edges, relative to the track. */
export interface TabBox {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

const RADIUS = 7;

/** Returns the SVG path that runs under the row of tabs and around the selected one. */
export function tabOutlinePath(width: number, height: number, tab?: TabBox): string {
  // Half a pixel inwards keeps a line of one pixel sharp.
  const base = (tab?.bottom ?? height) - 0.5;
  if (!tab || tab.right - tab.left <= 2 * RADIUS) return `M0 ${base}H${width}`;
  const { left, right } = tab;
  const top = tab.top + 0.5;
  return [
    left <= RADIUS ? `M${left} ${base}` : `M0 ${base}H${left - RADIUS}`,
    `Q${left} ${base} ${left} ${base - RADIUS}V${top + RADIUS}`,
    `Q${left} ${top} ${left + RADIUS} ${top}H${right - RADIUS}`,
    `Q${right} ${top} ${right} ${top + RADIUS}V${base - RADIUS}`,
    `Q${right} ${base} ${right + RADIUS} ${base}H${width}`,
  ].join('');
}
