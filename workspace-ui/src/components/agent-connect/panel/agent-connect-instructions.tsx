/*
 * Presents built instructions in one of two forms, under a button that copies the full text. Fixed
 * instructions are plain text with one command lifted out into a code block; the others are
 * Markdown. In both, what is shown and what is copied are separate strings. The code blocks share
 * one context, which holds the id of the revealed block and passes `onCopy` on to them.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { translate } from '@workspace-ui/i18n/translate';
import { CheckIcon, CopyIcon } from '@workspace-ui/icons/interface-icons';
import { useState } from 'react';
import type { SetupInstructions } from '../instructions/build-instructions';
import { AgentConnectCodeBlock } from './agent-connect-code-block';
import { AgentConnectMarkdown } from './agent-connect-markdown';
import { CodeBlockContext } from './code-block-context';
import { useAgentConnectCopy } from './use-agent-connect-copy';

interface AgentConnectInstructionsProps {
  instructions: SetupInstructions;
  /**
   * Used by the Markdown form alone. The strings of the fixed form arrive ready to show and to
   * copy.
   */
  apiKey: string;
  agreementUrl?: string;
  /**
   * Serves the button for the full text and, through the context, the code blocks.
   */
  onCopy?(text: string): void;
}

/** The text that the user hands to an agent, with a button that copies all of it. */
export function AgentConnectInstructions({
  instructions,
  apiKey,
  agreementUrl,
  onCopy,
}: AgentConnectInstructionsProps) {
  // One id for the whole group, instead of a flag in each block, means that revealing a second
  // block hides the first. Null means that no block is revealed.
  const [visibleBlockId, onReveal] = useState<string | null>(null);
  // `rootRef` has to stay on the outer element: the hook reads it after the clipboard write to
  // decide whether `onCopy` may still be called.
  const { status, isBlank, rootRef, buttonRef, copy } = useAgentConnectCopy(
    instructions.copy,
    onCopy,
    'instructions',
  );
  const copyLabel = translate('copy_complete_instructions_with_one_click', '一键复制完整指令');
  // Only the two outcomes have a text here. For another status, such as 'pending', the lookup
  // gives undefined and the button shows `copyLabel`.
  const feedback: Partial<Record<typeof status, string>> = {
    copied: translate('copied', '已复制'),
    failed: translate('copy_failed__please_try_again', '复制失败，请重试'),
  };

  // While a copy is pending the button is marked with `aria-disabled`, since a native `disabled`
  // button would lose the keyboard focus. The constant `aria-label` keeps its name stable while
  // the text inside changes to the outcome.
  return (
    <div ref={rootRef} className="kx-agent-connect__instructions">
      <div className="kx-agent-connect__instructions-header">
        <h4 className="kx-agent-connect__instructions-title">
          {translate('send_complete_instructions_to_the_agent', '将完整指令发送给 Agent')}
        </h4>
        <Button
          ref={buttonRef}
          variant="primary"
          className="kx-agent-connect__copy kx-inline-button"
          aria-label={copyLabel}
          aria-busy={status === 'pending'}
          aria-disabled={status === 'pending'}
          disabled={isBlank}
          onClick={copy}
        >
          {status === 'copied' ? <CheckIcon /> : <CopyIcon />}
          <span role="status">{feedback[status] ?? copyLabel}</span>
        </Button>
      </div>
      <div className="kx-agent-connect__body">
        <CodeBlockContext value={{ visibleBlockId, onReveal, onCopy }}>
          {instructions.fixed ? (
            <InstallerRequest text={instructions.display} command={instructions.command} />
          ) : (
            <AgentConnectMarkdown
              text={instructions.markdown}
              keyToken={instructions.keyToken}
              apiKey={apiKey}
            />
          )}
        </CodeBlockContext>
      </div>
      <AccessNotice agreementUrl={agreementUrl} />
    </div>
  );
}

/**
 * The text must contain `command.display` exactly, because it is cut at the first match. With the
 * text 'Run: X now' and the command 'X', the parts are 'Run:', the code block and 'now'.
 */
function InstallerRequest({ text, command }: { text: string; command: { display: string; copy: string } }) {
  // The position belongs to the displayed text, so the tail is found with the length of the
  // displayed command, not of the copied one, which can differ.
  const start = text.indexOf(command.display);
  return (
    <div className="kx-agent-connect__request">
      {text.slice(0, start).trimEnd()}
      <AgentConnectCodeBlock language="bash" display={command.display} copyText={command.copy} hasKey />
      {text.slice(start + command.display.length).trimStart()}
    </div>
  );
}

/**
 * Without an `agreementUrl`, or with an empty one, only the notice itself is shown.
 */
function AccessNotice({ agreementUrl }: { agreementUrl?: string }) {
  return (
    <p className="kx-agent-connect__footer">
      {translate(
        'after_connecting__the_agent_can_read_that_you_are_in_quorindale__the_content_tha',
        '接入后 Agent 能读到你在 Quorindale 里能看到的内容，若接入境外服务数据有可能传到境外。',
      )}
      {agreementUrl && (
        <span className="kx-agent-connect__details">
          {translate('for_details__see', '详见')}
          <a
            className="kx-agent-connect__agreement"
            href={agreementUrl}
            target="_blank"
            rel="noopener noreferrer"
          >
            {translate('_user_agreement_', '《用户协议》')}
          </a>
        </span>
      )}
    </p>
  );
}
