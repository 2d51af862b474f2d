import { ensureGrammar } from '@agent-ui/syntax/ensure-grammar';
import { resolveSyntaxLanguage } from '@agent-ui/syntax/syntax-language';
import { type TokenSegment, tokenizeToLines } from '@agent-ui/syntax/tokenize-to-lines';
import { useEffect, useMemo, useState } from 'react';

// Beyond this length, colouring a block would hold up the whole list.
const MAX_HIGHLIGHTED_LENGTH = 100_000;

/** Returns the tokens of each line, once the grammar of the language has loaded. */
export function useHighlightedCode(
  code: string,
  language: string,
  enabled: boolean,
): TokenSegment[][] | undefined {
  const isWanted = enabled && code.length <= MAX_HIGHLIGHTED_LENGTH;
  const grammar = isWanted ? resolveSyntaxLanguage({ fileType: language }) : undefined;
  const [loaded, setLoaded] = useState<string>();
  useEffect(() => {
    let isCurrent = true;
    void ensureGrammar(grammar).then((isLoaded) => isLoaded && isCurrent && setLoaded(grammar));
    return () => {
      isCurrent = false;
    };
  }, [grammar]);
  return useMemo(
    () => (loaded === grammar ? tokenizeToLines(code, grammar) : undefined),
    [code, grammar, loaded],
  );
}
