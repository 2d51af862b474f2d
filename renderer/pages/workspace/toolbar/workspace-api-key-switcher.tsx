/*
 * Renders a drop-down each for service, account and user, with options that carry the ID of the
 * profile to switch to. levelsOf turns the switcher model into one Level per drop-down, and the
 * component maps these to ScopeSelectors. The open level and the search text are shared by all
 * three. A choice goes through choose to actions.switchTo, and the panel closes once that has
 * settled. LevelPanel frames the search field and the list.
 */
import {
  BuildingIcon,
  CloudIcon,
  PersonIcon,
  PlusIcon,
  ServerIcon,
} from '@renderer/components/icons/line-icons';
import {
  buildServiceSwitcherModel,
  type SwitcherScopeOption,
  type SwitcherService,
} from '@renderer/connections/service-switcher';
import { textIn } from '@renderer/language/pick-text';
import type { CredentialsState, WorkspaceSnapshot } from '@shared/connections';
import type { InterfaceLanguage } from '@shared/preferences';
import type { ScopeOption } from '@workspace-ui/components/scope-switcher/scope-option';
import { ScopeSelector } from '@workspace-ui/components/scope-switcher/scope-selector';
import { ScopeSwitcher } from '@workspace-ui/components/scope-switcher/scope-switcher';
import { Button } from 'antd';
import { type ReactNode, useState } from 'react';
import { matchesKeyword } from './scope-choices';
import type { ConnectionActions } from './use-connection-actions';

interface WorkspaceApiKeySwitcherProps {
  snapshot: WorkspaceSnapshot;
  credentialsState: CredentialsState;
  language: InterfaceLanguage;
  actions: ConnectionActions;
  onOpenSettings(): void;
}

interface Level {
  /**
   * Identifies the level in openKey as well as in React's list, so it must be unique among the
   * levels.
   */
  key: string;
  ariaLabel: string;
  trigger: { icon: ReactNode; label: string };
  /**
   * An option whose targetProfileId is null can be listed, but choosing it only closes the panel.
   */
  options: (ScopeOption & { targetProfileId: string | null })[];
  selectedId: string;
  searchPlaceholder: string;
  empty: string;
  heading: string;
  notice?: string;
  /** The buttons of the footer, which all lead to the settings. */
  addLabel?: string;
  /**
   * Appears only together with addLabel, because the footer as a whole depends on that one.
   */
  manageLabel?: string;
}

/** Moves between the saved API keys by server, account and user. Every choice is one saved profile. */
export function WorkspaceApiKeySwitcher({
  snapshot,
  credentialsState,
  language,
  actions,
  onOpenSettings,
}: WorkspaceApiKeySwitcherProps) {
  // A single key for all levels, so opening one closes the one before.
  const [openKey, setOpenKey] = useState<string>();
  const [keyword, setKeyword] = useState('');
  // Also true for a switch begun in the account menu, since the toolbar hands the same actions to
  // both.
  const busy = actions.switchingId !== undefined;

  // Clears the search on each opening and closing. The levels share one keyword, so text typed for
  // accounts would otherwise filter the users next.
  const open = (key: string | undefined) => {
    setOpenKey(key);
    setKeyword('');
  };
  // Looks the option up in its own level and switches only if it leads to a profile that is not
  // active yet. With 'p1' active, an option for 'p1' just closes the panel, while one for 'p2'
  // switches first. The panel stays open and busy meanwhile. switchTo resolves to false instead of
  // rejecting when the switch fails, so the panel closes then too.
  const choose = async ({ options }: Level, optionId: string) => {
    const profileId = options.find(({ id }) => id === optionId)?.targetProfileId;
    if (profileId && !busy && profileId !== credentialsState.activeProfileId)
      await actions.switchTo(profileId);
    open(undefined);
  };
  const openSettings = () => {
    open(undefined);
    onOpenSettings();
  };

  // The levels are built anew on each render, so they follow the snapshot and the credentials
  // without a copy in state. The search runs over label and description joined by a space: 'ours
  // team' finds the label 'Ours' with the description 'Team server'.
  return (
    <ScopeSwitcher locale={language} data-section="workspace-apikey-scope-switcher">
      {levelsOf(snapshot, credentialsState, language).map((level) => (
        <ScopeSelector
          key={level.key}
          kind="selectable"
          identity={{ key: level.key, ariaLabel: level.ariaLabel }}
          trigger={level.trigger}
          data={{
            options: level.options,
            visibleOptions: level.options.filter(({ label, description = '' }) =>
              matchesKeyword(`${label} ${description}`, keyword),
            ),
            selectedId: level.selectedId,
          }}
          state={{ visible: openKey === level.key, busy, searchKeyword: keyword }}
          actions={{
            onVisibleChange: (visible) => open(visible ? level.key : undefined),
            onSearchKeywordChange: setKeyword,
            // Passes the level along because an ID need not be unique across levels: an account
            // and a user may both be called 'default'.
            onSelect: ({ id }) => choose(level, id),
          }}
          labels={{ searchPlaceholder: level.searchPlaceholder, empty: level.empty }}
          slots={{
            renderPanel: ({ search, list }) => (
              <LevelPanel level={level} busy={busy} onOpenSettings={openSettings}>
                {search}
                {list}
              </LevelPanel>
            ),
          }}
        />
      ))}
    </ScopeSwitcher>
  );
}

interface LevelPanelProps {
  level: Level;
  busy: boolean;
  children: ReactNode;
  onOpenSettings(): void;
}

/**
 * A level without addLabel, such as the account level, gets no footer at all. The buttons are
 * disabled during a switch, so the settings cannot be opened from here until it has settled.
 */
function LevelPanel({
  level: { heading, notice, addLabel, manageLabel },
  busy,
  children,
  onOpenSettings,
}: LevelPanelProps) {
  return (
    <div className="kx-toolbar-panel">
      <h2 className="kx-toolbar-panel__heading">{heading}</h2>
      {children}
      {notice && <p className="kx-toolbar-panel__note">{notice}</p>}
      {addLabel && (
        <footer className="kx-toolbar-panel__footer">
          <Button
            size="small"
            type="text"
            icon={<PlusIcon size={14} />}
            disabled={busy}
            onClick={onOpenSettings}
          >
            {addLabel}
          </Button>
          {manageLabel && (
            <Button size="small" type="text" disabled={busy} onClick={onOpenSettings}>
              {manageLabel}
            </Button>
          )}
        </footer>
      )}
    </div>
  );
}

/**
 * Builds the levels in the order in which they appear on screen. The texts are picked here, so a
 * change of language takes effect with the next render.
 */
function levelsOf(
  snapshot: WorkspaceSnapshot,
  credentialsState: CredentialsState,
  language: InterfaceLanguage,
): Level[] {
  const text = textIn(language);
  const model = buildServiceSwitcherModel({ snapshot, credentialsState, language });
  // Account and user options already carry their target profile, so only the icon is added. The
  // selected ID doubles as the label: 'team-a' is shown as 'team-a'.
  const scopeLevel = (options: SwitcherScopeOption[], selectedId: string, icon: ReactNode) => ({
    trigger: { icon, label: selectedId },
    options: options.map((option) => ({ ...option, icon })),
    selectedId,
  });
  // A service's ID is used as its target profile too, whereas accounts and users bring a separate
  // targetProfileId. The user level names the current account in its heading, as in 'Saved User
  // API Keys · team-a'.
  return [
    {
      key: 'service',
      ariaLabel: text('切换连接', 'Switch connection'),
      trigger: { icon: serviceIcon(model.activeServiceKind), label: model.activeServiceLabel },
      options: model.services.map(({ id, label, description, kind }) => ({
        id,
        label,
        description,
        icon: serviceIcon(kind),
        targetProfileId: id,
      })),
      selectedId: model.activeServiceId,
      searchPlaceholder: text('搜索连接配置', 'Search connections'),
      empty: text('没有匹配的连接配置', 'No matching connections'),
      heading: text('已保存的连接', 'Saved Connections'),
      addLabel: text('添加连接', 'Add Connection'),
      manageLabel: text('管理连接', 'Manage Connections'),
    },
    {
      key: 'account',
      ariaLabel: text('切换 Account', 'Switch Account'),
      ...scopeLevel(model.accounts, model.currentAccountId, <BuildingIcon size={14} />),
      searchPlaceholder: text('搜索 Account', 'Search Accounts'),
      empty: text('暂无已配置的 Account', 'No saved Accounts'),
      heading: text('已配置的 Account', 'Saved Accounts'),
      notice: text('仅展示本机已配置 API Key 的 Account。', 'Accounts with API Keys saved on this device.'),
    },
    {
      key: 'user',
      ariaLabel: text('切换 User ID', 'Switch User ID'),
      ...scopeLevel(model.users, model.currentUserId, <PersonIcon size={14} />),
      searchPlaceholder: text('搜索 User ID', 'Search User ID'),
      empty: text('此 Account 下还没有保存的 User API Key。', 'No saved User API Keys.'),
      heading: `${text('已配置的 User API Key', 'Saved User API Keys')} · ${model.currentAccountId}`,
      notice: text(
        '仅展示本机已配置过 User API Key 的身份。',
        'Only User API Keys saved on this device are listed.',
      ),
      addLabel: text('配置 User API Key', 'Add User API Key'),
    },
  ];
}

/**
 * Any kind other than 'hosted-apikey' gets the server icon. The constant may stand below levelsOf
 * because it is read only when that function runs, after the module has loaded.
 */
const serviceIcon = (kind: SwitcherService['kind']) =>
  kind === 'hosted-apikey' ? <CloudIcon size={14} /> : <ServerIcon size={14} />;
