import { useMemo, useRef } from 'react';
import type { RichTextAreaHandle } from './rich-text-area-props';

/** Returns a ref for a rich text area, and a stable handle that can be called while the area doesn't exist. */
export function useEditorHandle() {
  const areaRef = useRef<RichTextAreaHandle>(null);
  const handle = useMemo<RichTextAreaHandle>(
    () => ({
      getValue: () => areaRef.current?.getValue() ?? [],
      setValue: (value) => areaRef.current?.setValue(value),
      getEditor: () => areaRef.current?.getEditor() ?? null,
      clearStack: () => areaRef.current?.clearStack(),
    }),
    [],
  );
  return [areaRef, handle] as const;
}
