import type { Link, PhrasingContent, Root, Text } from 'mdast';
import { replaceNodes, startOf } from './walk-tree';

const URL_CHARACTERS = /^[\w:/?#[\]@!$&'()*+,;=%.~{}|^<>-]*/;
const URL_START = /(?:https?:\/\/|www\.)(?=[a-z\d])/gi;
const EMAIL = /(?<![\w.+-])[\w.+-]+@[\w-]+(?:\.[\w-]+)+/g;
const OPENERS = '([{<';
const CLOSERS = ')]}>';

/** Ends bare links where the address ends, and links addresses that touch Chinese text. */
export function normalizeBareAutolinks(tree: Root, source: string): void {
  replaceNodes(tree, (node) => {
    if (node.type === 'text') return linkify(node);
    if (node.type === 'link') return trimLiteralLink(node, source);
    return node.type === 'linkReference' ? [node] : undefined;
  });
}

function trimLiteralLink(link: Link, source: string): PhrasingContent[] {
  const [label, ...others] = link.children;
  const isLiteral = !link.title && !others.length && !/[[<]/.test(source.charAt(startOf(link)));
  if (!isLiteral || label?.type !== 'text' || !/^(?:https?:\/\/|www\.)/i.test(label.value)) return [link];
  const address = trimUrlCandidate(label.value);
  if (!address || address === label.value) return [link];
  const rest = text(label.value.slice(address.length));
  const trimmed = linkTo(link.url.slice(0, -rest.value.length), address);
  if (link.position) {
    const { start, end } = link.position;
    const cut = {
      line: start.line,
      column: start.column + address.length,
      offset: startOf(link) + address.length,
    };
    trimmed.position = { start, end: cut };
    rest.position = { start: cut, end };
  }
  return [trimmed, ...linkify(rest)];
}

function trimUrlCandidate(candidate: string): string {
  let url = URL_CHARACTERS.exec(candidate)![0];
  const open: number[] = [];
  for (let index = 0; index < url.length; index++) {
    const closer = CLOSERS.indexOf(url[index]!);
    if (OPENERS.includes(url[index]!)) open.push(index);
    else if (closer >= 0 && url[open.at(-1) ?? -1] === OPENERS[closer]) open.pop();
    else if (closer >= 0) url = url.slice(0, index);
  }
  return url.slice(0, open[0]).replace(/(?<=.)[.,!?':;@#]+$/, '');
}

function linkify(node: Text): PhrasingContent[] {
  const pieces = splitAtLinks(node, URL_START, ({ index, input }) => {
    const address = trimUrlCandidate(input.slice(index));
    return linkTo(/^www\./i.test(address) ? `http://${address}` : address, address);
  });
  return pieces.flatMap((piece) =>
    piece.type === 'text' && piece.value.includes('@') ? splitAtLinks(piece, EMAIL, emailLink) : piece,
  );
}

function emailLink({ 0: address, index, input }: RegExpExecArray): Link | undefined {
  const startsWord = /(?:^|(?!\/)[\s\p{P}\p{S}])$/u.test(input.slice(Math.max(index - 2, 0), index));
  return startsWord && !/[\d_-]$/.test(address) ? linkTo(`mailto:${address}`, address) : undefined;
}

function splitAtLinks(
  node: Text,
  pattern: RegExp,
  toLink: (match: RegExpExecArray) => Link | undefined,
): (Text | Link)[] {
  const pieces: (Text | Link)[] = [];
  let position = 0;
  for (const match of node.value.matchAll(pattern)) {
    const link = match.index >= position && toLink(match);
    if (!link) continue;
    if (match.index > position) pieces.push(text(node.value.slice(position, match.index)));
    pieces.push(link);
    position = match.index + (link.children[0] as Text).value.length;
  }
  if (!pieces.length) return [node];
  return position < node.value.length ? [...pieces, text(node.value.slice(position))] : pieces;
}

function linkTo(url: string, label: string): Link {
  return { type: 'link', url, title: null, children: [text(label)] };
}

function text(value: string): Text {
  return { type: 'text', value };
}
