import type { ConsoleProps } from './console-props';

export function Console({ defaultMode }: ConsoleProps) {
  return <div className="kx-console" data-mode={defaultMode} />;
}
