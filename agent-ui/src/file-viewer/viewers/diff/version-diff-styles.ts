import './version-diff-styles.css';

/** The class names of a version comparison: a diff viewer with a legend below it. */
export const versionDiffStyles = {
  root: 'kx-version-diff',
  viewer: 'kx-version-diff__viewer',
  legend: 'kx-version-diff__legend',
  legendExtra: 'kx-version-diff__legend-extra',
  removedLegend: 'kx-version-diff__removed',
  addedLegend: 'kx-version-diff__added',
};
