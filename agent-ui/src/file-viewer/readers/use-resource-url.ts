import { useEffect, useEffectEvent, useState } from 'react';
import { ContentResource } from './content-resource';
import type { PreviewReader } from './open-readers';

/** Returns a URL that an image or media element can load, once the reader has one. The reader revokes it. */
export function useResourceURL(reader: PreviewReader, onFailure: () => void): string | undefined {
  const [result, setResult] = useState<{ reader: PreviewReader; url: string }>();
  const fail = useEffectEvent(onFailure);
  useEffect(() => {
    let wanted = true;
    const request = reader instanceof ContentResource ? reader.getObjectURL() : reader.getReferenceURL();
    request.then(
      (url) => wanted && setResult({ reader, url }),
      () => wanted && fail(),
    );
    return () => {
      wanted = false;
    };
  }, [reader]);
  return result?.reader === reader ? result.url : undefined;
}
