import { gfmAutolinkLiteral } from 'micromark-extension-gfm-autolink-literal';
import type { Construct, Extension, State } from 'micromark-util-types';

const SPACE = 32;
const ASTERISK = 42;
const LESS_THAN = 60;
const UPPER_H = 72;
const LOWER_H = 104;
const LAST_ASCII = 127;

/** Matches where an address ends: at a character outside ASCII, or at emphasis marks in front of one. */
const addressEnd: Construct = {
  partial: true,
  tokenize(effects, ok, nok) {
    const next: State = (code) => {
      if (code !== ASTERISK) return code !== null && code > LAST_ASCII ? ok(code) : nok(code);
      effects.enter('data');
      effects.consume(code);
      effects.exit('data');
      return next;
    };
    return next;
  },
};

/**
 * Ends a bare address where Chinese text begins. GFM reads on to the next blank, and so swallows
 * the emphasis, code and footnotes in the rest of the sentence.
 */
export function asciiAutolinks(): Extension {
  const gfmAddress = [gfmAutolinkLiteral().text![LOWER_H]]
    .flat()
    .find((found) => found?.name === 'protocolAutolink')!;
  const address: Construct = {
    name: 'asciiAutolink',
    previous: gfmAddress.previous,
    tokenize(effects, ok, nok) {
      const start: State = (code) => {
        effects.enter('literalAutolink');
        effects.enter('literalAutolinkHttp');
        return consume(code);
      };
      const consume: State = (code) => {
        if (code === null || code <= SPACE || code === LESS_THAN) return nok(code);
        effects.consume(code);
        return effects.check(addressEnd, finish, consume);
      };
      const finish: State = (code) => {
        effects.exit('literalAutolinkHttp');
        effects.exit('literalAutolink');
        return ok(code);
      };
      return effects.check(gfmAddress, start, nok);
    },
  };
  return { text: { [UPPER_H]: address, [LOWER_H]: address } };
}
