import { Card } from '@renderer/components/cards/card';
import { takesFocus } from '@renderer/components/cards/takes-focus';
import { useCloseQuestion } from '@ui-base/state/use-close-question';
import { Button, Input, InputNumber } from 'antd';
import { useId } from 'react';
import { EMPTY_MACHINE, type MachineFormValues } from './machine-form-values';
import { FORM, type Machines } from './use-machines';

type TextField = Exclude<keyof MachineFormValues, 'port'>;

export function MachineForm({ values, buttons, onChange, onSaveForm, onTestForm, onToggleForm }: Machines) {
  const id = useId();
  const hasHost = values.host.trim() !== '';
  useCloseQuestion(hasHost);
  const button = (action: 'test' | 'add') => {
    const { loading, disabled } = buttons.button(FORM, action);
    return { loading, disabled: disabled || !hasHost };
  };
  const field = (key: TextField, mark: string, label: string, placeholder: string) => (
    <label htmlFor={`${id}-${key}`}>
      {label}
      <Input
        id={`${id}-${key}`}
        value={values[key]}
        placeholder={placeholder}
        data-field={mark}
        onChange={(event) => onChange({ [key]: event.target.value })}
      />
    </label>
  );
  return (
    <Card
      ref={takesFocus}
      data-section="ssh-add-form"
      title="添加 SSH 远端机器"
      note="复用系统 OpenSSH（支持 ~/.ssh/config、ProxyJump 与 ssh-agent）"
    >
      <form
        className="kx-connection-form"
        onSubmit={(event) => {
          event.preventDefault();
          if (hasHost && !buttons.isBusy(FORM)) onSaveForm();
        }}
      >
        <div className="kx-machine-fields">
          {field('name', 'ssh-name', '显示名称', '显示名称（可选，如：研发机 / GPU 节点）')}
          {field('host', 'ssh-host', 'Host', 'Host / IP / ~/.ssh/config 别名（必填）')}
          {field('username', 'ssh-username', '用户名', '用户名（可选，留空沿用 SSH 配置）')}
          <label htmlFor={`${id}-port`}>
            端口
            <InputNumber
              id={`${id}-port`}
              min={1}
              max={65535}
              precision={0}
              value={values.port}
              placeholder="端口 22"
              data-field="ssh-port"
              onChange={(port) => onChange({ port })}
              onBlur={() => values.port ?? onChange({ port: EMPTY_MACHINE.port })}
            />
          </label>
          {field('identityFile', 'ssh-identity', '私钥路径', '私钥路径（可选，如 ~/.ssh/id_ed25519）')}
        </div>
        <div className="kx-form-actions">
          <Button type="text" onClick={onToggleForm}>
            {buttons.isBusy(FORM) ? '关闭' : '取消'}
          </Button>
          <Button {...button('test')} data-action="ssh-test-form" onClick={onTestForm}>
            测试连接
          </Button>
          <Button type="primary" htmlType="submit" {...button('add')} data-action="ssh-save-form">
            验证并添加
          </Button>
        </div>
      </form>
    </Card>
  );
}
