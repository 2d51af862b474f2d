/** The product's logo. It is always accompanied by the name, as text or in a tooltip. */
export function ProductLogo({ size = 20, color = 'currentColor' }: { size?: number; color?: string }) {
  return (
    <svg width={size} height={size} viewBox="0 0 225 225" fill={color} aria-hidden="true">
      <path d="M207 163.8A107.5 107.5 0 1 0 156.1 210.8L135.2 178.8A70.1 70.1 0 1 1 181.5 125ZM149.7 103.5L207.8 192.1L175.5 213.3L117.4 124.6Z" />
    </svg>
  );
}

export function ProductWordmark({ height = 24 }: { height?: number }) {
  return (
    <span
      style={{
        display: 'inline-flex',
        alignItems: 'center',
        gap: 8,
        color: 'var(--kx-ui-color-text-1)',
        fontSize: Math.round(height * 0.78),
        fontWeight: 700,
        letterSpacing: '-0.02em',
      }}
    >
      <ProductLogo size={height} />
      Quorindale
    </span>
  );
}
