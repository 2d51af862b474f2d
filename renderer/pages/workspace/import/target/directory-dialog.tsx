import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { trimResourceUri } from '@ui-base/resource-uri/halvet-uri';
import { useClientOrDefault } from '@workspace-ui/context/use-client';
import { Button } from 'antd';
import { normalizeTargetDirectory } from '../flow/resource-roots';
import { DialogButtons, ImportFrame } from '../import-frame';
import { DirectoryTree } from './directory-tree';
import type { DirectoryTreeLabels } from './directory-tree-props';
import { directoryEntry, listSubdirectories } from './list-subdirectories';
import { ScopeTag, TARGET_SCOPES, type TargetScope } from './scope-tag';
import { useChildDirectoryDraft } from './use-child-directory-draft';
import { useDirectoryTree } from './use-directory-tree';

interface DirectoryDialogProps {
  roots: Record<TargetScope, string>;
  target: string;
  language: InterfaceLanguage;
  onChange(target: string): void;
  onClose(): void;
}

/** Browses the server's directories below the two roots, and creates new ones. */
export function DirectoryDialog({ roots, target, language, onChange, onClose }: DirectoryDialogProps) {
  const text = textIn(language);
  const client = useClientOrDefault();
  const rootTags = Object.fromEntries(
    TARGET_SCOPES.map((scope) => [
      trimResourceUri(roots[scope]),
      <ScopeTag key={scope} scope={scope} language={language} />,
    ]),
  );
  const tree = useDirectoryTree({
    resourceRootUris: Object.keys(rootTags),
    initialUri: target,
    isVisible: true,
    loadError: text(
      '加载子目录失败，请确认连接正常',
      'Failed to load subdirectories. Please check your connection.',
    ),
    loadChildren: (uri, signal) => listSubdirectories(client, uri, signal),
    createEntry: (uri) => directoryEntry(uri),
  });
  const child = useChildDirectoryDraft(language, tree.onDirectoryCreated);
  const confirm = () => {
    onChange(normalizeTargetDirectory(tree.state.selectedUri));
    onClose();
  };

  return (
    <ImportFrame
      title={text('选择 Quorindale 目标目录', 'Select Target Quorindale Directory')}
      width={640}
      onClose={onClose}
    >
      <DirectoryTree
        resourceRootUris={tree.resourceRootUris}
        state={tree.state}
        rootTags={rootTags}
        labels={treeLabels(language)}
        createDraft={child.draft}
        onSelectDirectory={tree.onSelectDirectory}
        onToggleDirectory={tree.onToggleDirectory}
        onStartChildDirectory={child.start}
        onChangeChildDirectory={child.change}
        onCancelChildDirectory={child.cancel}
        onConfirmChildDirectory={child.confirm}
      />
      <DialogButtons>
        <Button type="text" onClick={onClose}>
          {text('取消', 'Cancel')}
        </Button>
        <Button type="primary" onClick={confirm}>
          {text('确定', 'OK')}
        </Button>
      </DialogButtons>
    </ImportFrame>
  );
}

function treeLabels(language: InterfaceLanguage): DirectoryTreeLabels {
  const text = textIn(language);
  return {
    cancel: text('取消', 'Cancel'),
    collapse: (name) => text('收起 ', 'Collapse ') + name,
    expand: (name) => text('展开 ', 'Expand ') + name,
    create: text('新建子目录', 'New subdirectory'),
    emptyDirectory: text(
      '暂无子目录，可直接选中当前目录或点击新建',
      'No subdirectories yet. Select this directory or create a new one.',
    ),
    namePlaceholder: text('输入新建目录名称', 'Enter new directory name'),
    retry: text('重试', 'Retry'),
  };
}
