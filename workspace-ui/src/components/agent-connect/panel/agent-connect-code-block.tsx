/*
 * Renders one code block of a guide with a copy button and, if it holds the key, a button that
 * reveals it. Which block is revealed lives in `CodeBlockContext`, not here, so revealing one
 * hides any other. The copy button takes the full text whether or not the key is visible.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { PathCopyPopover } from '@workspace-ui/components/path-copy/path-copy-popover';
import { translate } from '@workspace-ui/i18n/translate';
import { CheckIcon, CopyIcon } from '@workspace-ui/icons/interface-icons';
import { useContext, useId } from 'react';
import { EyeIcon, EyeOffIcon } from '../glyphs';
import { CodeBlockContext } from './code-block-context';
import { useAgentConnectCopy } from './use-agent-connect-copy';

interface AgentConnectCodeBlockProps {
  /** Shown while the key is hidden. */
  display: string;
  /** Copied, and shown while the key is revealed. */
  copyText: string;
  /**
   * When false, there is no reveal button.
   */
  hasKey: boolean;
  language?: string;
}

export function AgentConnectCodeBlock({ display, copyText, hasKey, language }: AgentConnectCodeBlockProps) {
  // Tells this block from others in the shared context, even when their texts are equal.
  const id = useId();
  const { visibleBlockId, onReveal, onCopy } = useContext(CodeBlockContext);
  const { status, isBlank, rootRef, buttonRef, copy } = useAgentConnectCopy(copyText, onCopy, 'code_block');
  const isRevealed = visibleBlockId === id;
  // `||` also covers an empty language, which would leave the header and labels without a type.
  const blockType = language || 'text';
  const copyLabel = translate('copy_{blocktype}', '复制 {blockType}', { blockType });
  const revealLabel = isRevealed
    ? translate('hide_api_key', '隐藏 API Key')
    : translate('show_api_key', '显示 API Key');
  // Other statuses, such as `pending`, have no entry and so give the popover no feedback.
  const feedback: Partial<Record<typeof status, string>> = {
    copied: translate('{blocktype}_copied', '{blockType} 已复制', { blockType }),
    failed: translate('copy_failed__please_try_again', '复制失败，请重试'),
  };

  // The reveal button sends this block's id, or null if it is already revealed. Its icon is hidden
  // from screen readers because the button's label already names the action. When the hook reports
  // `isBlank`, both the popover and its button are disabled.
  return (
    <div ref={rootRef} className="kx-agent-connect__code-block">
      <div className="kx-agent-connect__code-header">
        <span>{blockType}</span>
        <div className="kx-agent-connect__code-actions">
          {hasKey && (
            <Button
              size="small"
              variant="text"
              aria-pressed={isRevealed}
              aria-label={revealLabel}
              title={revealLabel}
              onClick={() => onReveal(isRevealed ? null : id)}
            >
              {isRevealed ? <EyeOffIcon aria-hidden /> : <EyeIcon aria-hidden />}
            </Button>
          )}
          <PathCopyPopover label={copyLabel} feedback={feedback[status]} disabled={isBlank}>
            <Button
              ref={buttonRef}
              size="small"
              variant="text"
              className="kx-agent-connect__code-copy"
              aria-label={copyLabel}
              aria-busy={status === 'pending'}
              disabled={isBlank}
              onClick={copy}
            >
              {status === 'copied' ? <CheckIcon /> : <CopyIcon />}
            </Button>
          </PathCopyPopover>
        </div>
      </div>
      <pre>
        <code>{isRevealed ? copyText : display}</code>
      </pre>
    </div>
  );
}
