/*
 * Renders a region as an SVG polygon or rectangle, scaling its fractions by the picture's size.
 * Passed attributes are spread first, so they can add handlers or classes but not replace the
 * computed style and geometry.
 */
import type { SVGAttributes } from 'react';
import {
  annotationBorderOpacityValue,
  annotationColorValue,
  annotationFillOpacityValue,
  sanitizeAnnotationColor,
} from '../../annotations/annotation-theme';
import type { PictureSize, Region } from './image-regions';

interface RegionShapeProps extends SVGAttributes<SVGElement> {
  region: Region;
  picture: PictureSize;
}

/** Draws a region in an SVG whose coordinates are the picture's pixels. */
export function RegionShape({ region, picture: { width, height }, color, ...attributes }: RegionShapeProps) {
  const paint = sanitizeAnnotationColor(color, annotationColorValue);
  // `non-scaling-stroke` keeps the outline equally thick however far the SVG is scaled.
  const style = {
    fill: paint,
    fillOpacity: annotationFillOpacityValue,
    stroke: paint,
    strokeOpacity: annotationBorderOpacityValue,
    strokeWidth: 2,
    vectorEffect: 'non-scaling-stroke',
  } as const;

  if (region.kind === 'polygon') {
    // In a 200 by 100 picture, the point (0.5, 0.25) becomes `100,25`.
    const points = region.points.map(({ x, y }) => `${x * width},${y * height}`).join(' ');
    return <polygon {...attributes} style={style} points={points} />;
  }
  return (
    <rect
      {...attributes}
      style={style}
      x={region.x * width}
      y={region.y * height}
      width={region.width * width}
      height={region.height * height}
    />
  );
}
