import type { IconProps } from '@ui-base/icons/drawing';
import { useId } from 'react';

/** An N whose diagonal fades out. */
export function NextjsIcon({ 'aria-label': label, ...own }: IconProps) {
  // Each instance needs its own id: a shared gradient breaks when the first icon is hidden.
  const gradient = `kx-ft-nextjs-${useId().replaceAll(':', '')}`;
  return (
    <svg
      xmlns="http://www.w3.org/2000/svg"
      width={16}
      height={16}
      viewBox="0 0 16 16"
      fill="none"
      aria-hidden={label ? undefined : true}
      aria-label={label}
      {...own}
    >
      <path d="M2.5 1h1.9v10.3H2.5zM11.2 1h1.9v10.3h-1.9z" fill="currentColor" />
      <path d="M2.5 1h2.2L15 15l-1.6 1.1L2.5 1.6z" fill={`url(#${gradient})`} />
      <linearGradient id={gradient} x1="4.522" y1="3.943" x2="14" y2="16" gradientUnits="userSpaceOnUse">
        <stop stopColor="currentColor" />
        <stop offset="1" stopColor="currentColor" stopOpacity="0" />
      </linearGradient>
    </svg>
  );
}
