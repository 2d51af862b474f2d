import { type MouseEvent, type ReactNode, useState } from 'react';

interface ImageOnClickProps {
  src: string;
  className: string;
  /** Names the image and its server. */
  label: string;
  children: ReactNode;
}

/**
 * Shows a button in place of an image from another server, and the image after a click. A model that wrote the text
 * may have been tricked into putting private text into the image's address.
 */
export function ImageOnClick({ src, className, label, children }: ImageOnClickProps) {
  const [isWanted, setWanted] = useState(false);
  if (isWanted) return children;
  const load = (event: MouseEvent) => {
    // The image may be the content of a link.
    event.preventDefault();
    event.stopPropagation();
    setWanted(true);
  };
  return (
    <button type="button" className={className} title={src} onClick={load}>
      {label}
    </button>
  );
}
