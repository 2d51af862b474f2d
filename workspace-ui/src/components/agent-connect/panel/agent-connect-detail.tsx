/*
 * Shows one catalog item: its title, tags, guide buttons and instructions. It keeps no state of
 * its own. A guide button reports its id through `onGuideChange`, and the choice comes back as
 * `options.guideId`, which marks the pressed button and feeds `buildAgentConnectInstructions`. The
 * result goes to `AgentConnectInstructions`, which is remounted when the item or one of the listed
 * options changes.
 */
import './agent-connect-detail.css';
import { classNames } from '@ui-base/text/class-names';
import { translate } from '@workspace-ui/i18n/translate';
import { AgentConnectIcon } from '../agent-connect-icon';
import type { AgentConnectItem } from '../catalog/agent-connect-catalog';
import { buildAgentConnectInstructions, type InstructionOptions } from '../instructions/build-instructions';
import { AgentConnectInstructions } from './agent-connect-instructions';

interface AgentConnectDetailProps {
  selected: AgentConnectItem;
  options: InstructionOptions;
  docsBase: string;
  agreementUrl?: string;
  onGuideChange(guideId: string): void;
  onCopy?(text: string): void;
}

/** The selected item: its name and description, the choice among its guides, and the instructions. */
export function AgentConnectDetail({
  selected,
  options,
  docsBase,
  agreementUrl,
  onGuideChange,
  onCopy,
}: AgentConnectDetailProps) {
  // Tags pass through a Set before they are rendered, because the text of a tag is also its React
  // key and must be unique among its siblings. Without a `detailIcon` the plain `icon` is shown,
  // and an undefined `data-full-icon` is left out by React.
  const { id, name, description, icon, detailIcon, tags, guides } = selected;
  // Together with `id` these make the key of the instructions. `JSON.stringify` keeps the parts
  // apart, where joined strings could run together: 'a' with 'bc' and 'ab' with 'c' give different
  // keys.
  const { guideId, isEnterprise, apiKey, baseUrl } = options;
  // A name that already ends in the word is kept, so that it does not appear twice: in Chinese,
  // 'MCP 接入' stays as it is and 'Codex' becomes 'Codex 接入'.
  const title = name.endsWith(translate('access', '接入'))
    ? name
    : translate('agent_connect_setup_title', '{name} 接入', { name });
  return (
    <section className="kx-agent-connect__detail" aria-label={title}>
      <div className="kx-agent-connect__identity">
        <span
          className="kx-agent-connect__detail-icon kx-agent-connect__detail-icon--frame"
          aria-hidden="true"
          data-full-icon={detailIcon && true}
        >
          <AgentConnectIcon
            asset={detailIcon ?? icon}
            docsBase={docsBase}
            className="kx-agent-connect__detail-glyph"
          />
        </span>
        <div className="kx-agent-connect__summary">
          <h3 className="kx-agent-connect__detail-title">{title}</h3>
          <p className="kx-agent-connect__description">{description}</p>
          {tags.length > 0 && (
            <div className="kx-agent-connect__tags">
              {[...new Set(tags)].map((tag) => (
                <span key={tag} className="kx-agent-connect__tag">
                  {tag}
                </span>
              ))}
            </div>
          )}
        </div>
      </div>
      {guides.length > 0 && (
        <fieldset
          className={classNames('kx-agent-connect__guides', id === 'cli' && 'kx-agent-connect__guides--cli')}
          aria-label={title}
        >
          {guides.map((guide) => (
            <button
              key={guide.id}
              type="button"
              className="kx-agent-connect__guide"
              aria-pressed={guide.id === guideId}
              onClick={() => onGuideChange(guide.id)}
            >
              {guide.label}
            </button>
          ))}
        </fieldset>
      )}
      <AgentConnectInstructions
        // Other instructions, or another connection, start with the key hidden.
        key={JSON.stringify([id, guideId, isEnterprise, apiKey, baseUrl])}
        instructions={buildAgentConnectInstructions(selected, options)}
        apiKey={apiKey}
        agreementUrl={agreementUrl}
        onCopy={onCopy}
      />
    </section>
  );
}
