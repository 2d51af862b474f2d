import type {
  QuickInputItem,
  QuickInputProps,
} from '@workspace-ui/components/halvet-bot/home/quick-input-item';
import { translate } from '@workspace-ui/i18n/translate';
import { UiIcon } from '@workspace-ui/icons/ui-icon';
import { useRef } from 'react';
import type { HostConversation } from '../options/chat-options';
import { compileQuickInputTexts } from '../texts/compile-quick-input-texts';

interface ConsoleQuickInputOptions {
  conversation: HostConversation;
  busy: boolean;
  draft: string;
  onDraftChange(text: string): void;
  onSelect?(item: QuickInputItem): void;
}

/** Prompts that hosts put into the draft. Like the quick inputs' own, they are not the user's words. */
const REPLACEABLE_PROMPTS = [
  '将选中目录中的文件整理成 Wiki。',
  '基于选中的目录生成日报，并设置定时更新',
  'Organize the files in the selected directory into a Wiki.',
  'Organize the files in the selected directory into a wiki.',
  'Generate a daily report from the selected directory and schedule updates',
  'Generate a daily report based on the selected directory and set up regular updates',
];

/** The prompts that start the compile wizard. They fill the draft, but never overwrite what the user typed. */
export function useConsoleQuickInputs({
  conversation,
  busy,
  draft,
  onDraftChange,
  onSelect,
}: ConsoleQuickInputOptions): QuickInputProps {
  const lastInserted = useRef('');
  const { createWiki, dailyReport } = compileQuickInputTexts();
  const own: QuickInputItem[] = [
    {
      id: 'create-wiki',
      ...createWiki,
      icon: (
        <UiIcon name="book" width={14} height={14} viewBox="-0.833333 -2.357143 16 16" strokeWidth={8 / 7} />
      ),
    },
    { id: 'daily-report', ...dailyReport, icon: <UiIcon name="report" width={14} height={14} /> },
  ];

  const insert = ({ prompt }: QuickInputItem) => {
    const replaceable = ['', lastInserted.current, createWiki.prompt, dailyReport.prompt];
    if (draft === prompt || !(replaceable.includes(draft) || isReplaceablePrompt(draft))) return;
    lastInserted.current = prompt;
    onDraftChange(prompt);
  };
  return {
    quickInputs: conversation.quickInputs ?? (busy ? [] : own),
    onQuickInputSelect(item) {
      if (conversation.quickInputs || conversation.onQuickInputSelect)
        conversation.onQuickInputSelect?.(item);
      else insert(item);
      onSelect?.(item);
    },
  };
}

function isReplaceablePrompt(text: string): boolean {
  const translated = [
    translate('organize_the_files_in_the_selected_directory_into_a_wiki_', '将选中目录中的文件整理成 Wiki。'),
    translate(
      'generate_a_daily_newspaper_based_on_the_selected_directory_and_set_up_regular_up',
      '基于选中的目录生成日报，并设置定时更新',
    ),
  ];
  return [...REPLACEABLE_PROMPTS, ...translated].includes(text);
}
