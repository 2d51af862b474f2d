/*
 * Turns a guide's Markdown into React elements. `guideTree` parses, masks and sanitizes the text,
 * and `toJsxRuntime` builds the elements, using the components here for headings, links and code
 * blocks. Key tokens in Markdown code blocks survive `guideTree`, so that `AgentConnectPre` can
 * fill them in twice: masked for display and whole for copying. It reads the token and the key
 * from the context, as the tree hands it only element props.
 */
import './agent-connect-markdown.css';
import { type Components, toJsxRuntime } from 'hast-util-to-jsx-runtime';
import { type ComponentProps, createContext, isValidElement, useContext, useMemo } from 'react';
import { Fragment, jsx, jsxs } from 'react/jsx-runtime';
import { maskApiKey, replaceKeyToken } from '../instructions/mask-api-key';
import { AgentConnectCodeBlock } from './agent-connect-code-block';
import { guideTree } from './guide-tree';

interface AgentConnectMarkdownProps {
  /** Markdown with `keyToken` in place of the API key. */
  text: string;
  keyToken: string;
  apiKey: string;
}

const AgentConnectMarkdownContext = createContext({ keyToken: '', apiKey: '' });

const COMPONENTS: Partial<Components> = {
  h1: Heading,
  h2: Heading,
  h3: Heading,
  h4: Heading,
  h5: Heading,
  h6: Heading,
  a: Link,
  pre: AgentConnectPre,
};

/** Renders a guide with the API key masked. Its code blocks copy and reveal the whole key. */
export function AgentConnectMarkdown({ text, keyToken, apiKey }: AgentConnectMarkdownProps) {
  // Revealing a block renders this component again with the same props, and the memo then spares
  // the guide a new parse.
  const content = useMemo(() => {
    const tree = guideTree(text, keyToken, maskApiKey(apiKey));
    return toJsxRuntime(tree, { Fragment, jsx, jsxs, components: COMPONENTS });
  }, [text, keyToken, apiKey]);
  return (
    <AgentConnectMarkdownContext value={{ keyToken, apiKey }}>
      <div className="kx-agent-connect__markdown">{content}</div>
    </AgentConnectMarkdownContext>
  );
}

/**
 * Every level becomes h5, one below the h4 that titles the instructions.
 */
function Heading({ children }: ComponentProps<'h5'>) {
  return <h5>{children}</h5>;
}

function Link({ href, title, children }: ComponentProps<'a'>) {
  // A relative address would point into the application itself.
  const isAbsolute = href !== undefined && /^(?:https?|mailto):/.test(href);
  // A link whose address the sanitizer has removed ends here too, so `[b](javascript:alert(1))`
  // leaves the plain text 'b'.
  if (!isAbsolute) return children;
  return (
    <a href={href} title={title} target="_blank" rel="noopener noreferrer">
      {children}
    </a>
  );
}

function AgentConnectPre({ children }: ComponentProps<'pre'>) {
  const { keyToken, apiKey } = useContext(AgentConnectMarkdownContext);
  const code = isValidElement<ComponentProps<'code'>>(children) ? children.props : undefined;
  // Raw HTML can put something other than a single `code` element with plain text into a `pre`.
  // That is shown as it stands, without a copy button.
  if (typeof code?.children !== 'string') return <pre>{children}</pre>;
  // The conversion from Markdown ends the code with a line break, which must not reach the
  // clipboard.
  const text = code.children.replace(/\n$/, '');
  return (
    <AgentConnectCodeBlock
      language={code.className?.replace(/^language-/, '')}
      display={replaceKeyToken(text, keyToken, maskApiKey(apiKey))}
      copyText={replaceKeyToken(text, keyToken, apiKey)}
      hasKey={text.includes(keyToken)}
    />
  );
}
