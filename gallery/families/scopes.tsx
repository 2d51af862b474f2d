/*
 * Shows two ways to choose a scope: a breadcrumb with library, space and user, and a switcher made
 * of separate selectors. Both get generated names, one of them very long, and leave filtering to
 * this code. useLevel builds the props of one breadcrumb level, and Level does the same job for
 * one selector, each with its own selection and keyword. Special cases such as errors, busy states
 * and fixed levels are made by overriding those props.
 */
import { ScopeBreadcrumb } from '@workspace-ui/components/scope-switcher/breadcrumb/scope-breadcrumb';
import type { ScopeLevelConfig } from '@workspace-ui/components/scope-switcher/breadcrumb/scope-level';
import type { ScopeOption, ScopeSelectorProps } from '@workspace-ui/components/scope-switcher/scope-option';
import { ScopeSelector } from '@workspace-ui/components/scope-switcher/scope-selector';
import { ScopeSwitcher } from '@workspace-ui/components/scope-switcher/scope-switcher';
import { FolderIcon, UserIcon, WikiBookIcon } from '@workspace-ui/icons/interface-icons';
import { useState } from 'react';
import { type Family, say } from '../family';

/**
 * Long enough to overflow its place, and put second in each generated list so that it shows
 * without scrolling.
 */
const LONG_NAME = 'International payments, refunds and settlement: knowledge of the whole team since 2019';

/**
 * Expects a count of at least 2, as the first two names are always there. A count of 4 adds two
 * numbered names, ending in 2 and 3, for four in total.
 */
const names = (count: number, name: string): string[] => [
  name,
  LONG_NAME,
  ...Array.from({ length: count - 2 }, (_, i) => `${name} ${i + 2}`),
];

/** Builds a level whose host filters the options locally. */
function useLevel(title: string, all: string[], own: Partial<ScopeLevelConfig> = {}): ScopeLevelConfig {
  // Undefined means that nothing has been picked yet, and the value then falls back to the first
  // name.
  const [chosen, setChosen] = useState<string>();
  const value = chosen ?? all[0] ?? '';
  const [keyword, setKeyword] = useState('');
  // Ignores case and outer spaces, so a blank keyword matches all names.
  const matches = all.filter((name) => name.toLowerCase().includes(keyword.trim().toLowerCase()));
  // The total counts all names, not just the matches. The caller's own props come last, so they
  // can replace anything computed here, even the options.
  return {
    title,
    value,
    keyword,
    total: all.length,
    options: matches.map((name) => ({ label: name, value: name })),
    searchPlaceholder: say('搜索', 'Search'),
    emptyLabel: say('没有匹配项', 'No matches'),
    onKeywordChange: setKeyword,
    onSelect: setChosen,
    ...own,
  };
}

/**
 * Without a width the box sets none of its own; a small one shows how the breadcrumb copes with
 * little room.
 */
function Breadcrumb({ variant, width }: { variant?: 'pill'; width?: number }) {
  const library = useLevel(say('全部库', 'All libraries'), names(24, say('团队知识库', 'Team library')), {
    icon: <WikiBookIcon width={14} height={14} />,
  });
  const space = useLevel(say('空间', 'Space'), names(4, say('默认空间', 'Default space')), {
    icon: <FolderIcon width={14} height={14} />,
    manageLabel: say('管理空间', 'Manage spaces'),
    onManage: () => {},
  });
  const user = useLevel(say('用户', 'User'), ['lin.yue', 'chen.wei'], {
    icon: <UserIcon width={14} height={14} />,
  });
  // useLevel takes plain names, so an option that is disabled and has a reason has to be appended
  // to its result.
  const users = [
    ...user.options,
    { label: 'guest', value: 'guest', disabled: true, disabledReason: say('没有权限', 'No access') },
  ];
  return (
    <div className="gallery-box" style={{ width }}>
      <ScopeBreadcrumb variant={variant} library={library} space={space} user={{ ...user, options: users }} />
    </div>
  );
}

/**
 * Contrasts two failures: one level has no options left to show, while the other still has its
 * names beside the error. The library level is disabled instead of failed.
 */
function FailedLevels() {
  const failed = {
    isError: true,
    errorLabel: say('空间加载失败', 'Unable to load spaces'),
    retryLabel: say('重试', 'Retry'),
    onRetry: () => {},
  };
  // The empty options replace those that useLevel derived from 'default', while the value stays
  // 'default'.
  const alone = useLevel(say('空间', 'Space'), ['default'], { ...failed, options: [] });
  const below = useLevel(say('用户', 'User'), ['lin.yue', 'chen.wei'], failed);
  const disabled = useLevel(say('全部库', 'All libraries'), ['default'], { isDisabled: true });
  return <ScopeBreadcrumb variant="pill" library={disabled} space={alone} user={below} />;
}

/**
 * Ids are positions as text, from '0' on, which the initial selection in Level relies on.
 */
const connections = (count: number): ScopeOption[] =>
  names(count, say('本机服务器', 'Local server')).map((label, i) => ({
    id: `${i}`,
    label,
    description: `https://context-${i}.example.com`,
    icon: <WikiBookIcon width={14} height={14} />,
  }));

/**
 * Pulls state out of the other props because it is merged, not replaced: a caller can pass just
 * busy or error and the search keyword is kept.
 */
function Level({
  ariaLabel,
  all,
  state,
  ...own
}: Partial<ScopeSelectorProps> & { ariaLabel: string; all: ScopeOption[] }) {
  // Selects the first connection. With an empty list no option matches, and the caller supplies a
  // trigger label.
  const [selectedId, setSelectedId] = useState('0');
  const [searchKeyword, setKeyword] = useState('');
  // The selector gets this filtered list next to the complete one, so the selected option can be
  // found even when the search hides it.
  const visibleOptions = all.filter(({ label }) =>
    label.toLowerCase().includes(searchKeyword.trim().toLowerCase()),
  );
  // The remaining props are spread last, which lets the fixed example turn kind from 'selectable'
  // into 'static'.
  return (
    <ScopeSelector
      kind="selectable"
      identity={{ ariaLabel }}
      data={{ options: all, visibleOptions, selectedId }}
      state={{ searchKeyword, ...state }}
      actions={{ onSearchKeywordChange: setKeyword, onSelect: ({ id }) => setSelectedId(id) }}
      {...own}
    />
  );
}

const Switcher = () => (
  <ScopeSwitcher>
    <Level ariaLabel={say('切换连接', 'Switch connection')} all={connections(14)} />
    <Level ariaLabel={say('切换账号', 'Switch account')} all={connections(3)} />
    <Level ariaLabel={say('没有选项', 'Without options')} all={[]} trigger={{ label: say('空', 'Empty') }} />
    <Level
      ariaLabel={say('正在切换', 'Switching')}
      all={connections(3)}
      state={{ busy: true }}
      trigger={{ label: say('切换中', 'Busy') }}
    />
    <Level
      ariaLabel={say('加载失败', 'Failed')}
      all={connections(3)}
      state={{ error: true }}
      trigger={{ label: say('失败', 'Failed') }}
    />
    <Level
      ariaLabel={say('固定', 'Fixed')}
      all={connections(3)}
      kind="static"
      identity={{ tag: say('只读', 'Read only') }}
    />
  </ScopeSwitcher>
);

/**
 * The automatic margin pushes the switcher to the right, where its menu has little room to open.
 */
const AtTheEdge = () => (
  <ScopeSwitcher style={{ marginLeft: 'auto' }}>
    <Level ariaLabel={say('窗口边缘', 'At the edge')} all={connections(14)} />
  </ScopeSwitcher>
);

export default {
  title: 'Libraries, spaces, users',
  examples: {
    Breadcrumb: () => <Breadcrumb />,
    'In a top bar': () => <Breadcrumb variant="pill" />,
    'With little room': () => <Breadcrumb variant="pill" width={300} />,
    'Failed and disabled levels': FailedLevels,
    Switcher,
    'At the edge of the window': AtTheEdge,
  },
} satisfies Family;
