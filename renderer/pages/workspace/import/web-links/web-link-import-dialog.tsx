import { useNotices } from '@renderer/components/actions/notices';
import { PlusIcon, TrashIcon } from '@renderer/components/icons/line-icons';
import { textIn } from '@renderer/language/pick-text';
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import { RendererTelemetry } from '@renderer/platform/telemetry/renderer-telemetry';
import { Button, Input } from 'antd';
import { useRef, useState } from 'react';
import { messageOf } from '../flow/message-of';
import { SHARED_RESOURCES_ROOT } from '../flow/resource-roots';
import { useImportRequest } from '../flow/use-import-request';
import type { ImportDialogProps } from '../import-dialog-props';
import { DialogButtons, DialogFields, FieldGroup, FieldRow } from '../import-frame';
import { SaveToDirectoryPicker } from '../target/save-to-directory-picker';

const MAX_LINKS = 20;
/** Longer than the success toast, which covers the failures of a partly successful run. */
const FAILURE_TOAST_SECONDS = 8;

/** Adds public web pages as resources under one directory, one request per link. */
export function WebLinkImportDialog({ language, userId, onClose, onImported }: ImportDialogProps) {
  const text = textIn(language);
  const { toast } = useNotices();
  const lastId = useRef(1);
  const [rows, setRows] = useState([{ id: 1, value: '' }]);
  const [parent, setParent] = useState(SHARED_RESOURCES_ROOT);
  const unknownError = text('未知错误', 'Unknown error');
  const { busy, run } = useImportRequest(unknownError);

  async function importLink(path: string, targetKey: string): Promise<boolean> {
    const { ok, error } = await DesktopApi.workbench
      .addResource({ createParent: parent !== SHARED_RESOURCES_ROOT, parent, path, targetKey })
      .catch((cause) => ({ ok: false, error: messageOf(cause) }));
    const reason = error || unknownError;
    if (!ok)
      toast(
        'error',
        text(`导入 ${path} 失败：${reason}`, `Failed to import ${path}: ${reason}`),
        FAILURE_TOAST_SECONDS,
      );
    return ok;
  }

  async function submit(): Promise<void> {
    const links = rows.flatMap(({ value }) => value.trim() || []);
    if (links.length === 0 || !links.every(isHttpUrl)) {
      return toast(
        'warning',
        text('请输入有效的 http:// 或 https:// 链接', 'Please enter valid http:// or https:// URLs'),
      );
    }
    const targetKey = await DesktopApi.workbench.getTargetKey();
    let count = 0;
    for (const link of links) {
      if (await importLink(link, targetKey)) count++;
    }
    if (count === 0) return;
    RendererTelemetry.track('resource_imported', { import_kind: 'web_link', outcome: 'success' });
    toast(
      'success',
      text(`已提交 ${count} 条网页链接到 ${parent}`, `Submitted ${count} web link(s) to ${parent}`),
    );
    onImported(parent);
    onClose();
  }

  const label = text('公开网页或文档链接', 'Public web pages or documentation links');
  const addButton = (
    <Button
      size="small"
      icon={<PlusIcon size={14} />}
      disabled={busy || rows.length >= MAX_LINKS}
      onClick={() => setRows([...rows, { id: ++lastId.current, value: '' }])}
    >
      {text('添加一条', 'Add Link')}
    </Button>
  );

  return (
    <>
      <DialogFields>
        <FieldGroup label={label} actions={addButton}>
          {rows.map(({ id, value }, index) => (
            <FieldRow key={id}>
              <Input
                aria-label={`${label} ${index + 1}`}
                autoFocus={id > 1}
                placeholder="https://docs.example.com/guide"
                spellCheck={false}
                readOnly={busy}
                value={value}
                onChange={(event) => setRows(rows.with(index, { id, value: event.target.value }))}
              />
              <Button
                type="text"
                aria-label={text('删除', 'Delete')}
                icon={<TrashIcon size={14} />}
                disabled={busy || rows.length === 1}
                onClick={() => setRows(rows.toSpliced(index, 1))}
              />
            </FieldRow>
          ))}
        </FieldGroup>
        <SaveToDirectoryPicker
          value={parent}
          userId={userId}
          language={language}
          isDisabled={busy}
          onChange={setParent}
        />
      </DialogFields>
      <DialogButtons>
        <Button type="text" onClick={onClose}>
          {text('取消', 'Cancel')}
        </Button>
        <Button type="primary" loading={busy} onClick={() => run(submit)}>
          {text('提交导入', 'Import')}
        </Button>
      </DialogButtons>
    </>
  );
}

const isHttpUrl = (link: string): boolean => URL.canParse(link) && /^https?:$/.test(new URL(link).protocol);
