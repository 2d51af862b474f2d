/*
 * Maps each slot to the component that renders it by default. Formulas and Mermaid diagrams appear
 * as their source text and code stays uncoloured, so the components that typeset, draw or
 * highlight have to be supplied in place of these.
 */
import type { MarkdownSlots } from '../slot-types';
import { CodeBar } from './code-bar';
import { CodeBlock } from './code-block';
import { CodeBlockHeader } from './code-block-header';
import { PlainCodeBlockHighlighter } from './code-shell';
import { MermaidFallback, SlotsErrorFallback, TexFallback } from './fallbacks';
import { Link } from './link';
import { PlainImage } from './plain-image';
import { Table } from './table';
import { Blockquote, BreakLine, Emphasis, Header, Indicator, List, Paragraph, Strong } from './text-elements';

export const defaultSlots: MarkdownSlots = {
  SlotsErrorFallback,
  BreakLine,
  Tex: TexFallback,
  Mermaid: MermaidFallback,
  CodeBlockHighlighter: PlainCodeBlockHighlighter,
  CodeBlock,
  CodeBlockHeader,
  CodeBar,
  Table,
  Image: PlainImage,
  Indicator,
  Paragraph,
  Link,
  Emphasis,
  Strong,
  Header,
  List,
  Blockquote,
};
