import './remote-machines-section.css';
import { textIn } from '@renderer/language/pick-text';
import { Button } from 'antd';
import { SectionHeading } from '../section-heading';
import { MachineForm } from './machine-form';
import { MachinesList } from './machines-list';
import { SshConfigHosts } from './ssh-config-hosts';
import { type RemoteMachinesSectionProps, useMachines } from './use-machines';

/** The settings section for remote machines. Most texts are Chinese in both languages. */
export function RemoteMachinesSection(props: RemoteMachinesSectionProps) {
  const { language, machinesState, platform } = props;
  const machines = useMachines(props);
  const { isFormOpen } = machines;
  const text = textIn(language);
  return (
    <>
      <SectionHeading
        title={text('远端机器 (SSH)', 'Remote Machines (SSH)')}
        note={text(
          '切换目标机器后，Agent 连接、运行动态、会话、记忆与技能将全部实时扫描该机器',
          'Switching target machine routes Agent detection, activity, sessions, memories, and skills to that host.',
        )}
        actions={
          <Button
            type={isFormOpen ? 'default' : 'primary'}
            aria-expanded={isFormOpen}
            data-action="ssh-toggle-add"
            onClick={machines.onToggleForm}
          >
            {isFormOpen ? text('收起表单', 'Close Form') : text('+ 添加远端机器', '+ Add Remote Machine')}
          </Button>
        }
      />
      <div className="kx-chinese-cards" lang="zh-CN">
        {isFormOpen && <MachineForm {...machines} />}
        <MachinesList {...machines} {...{ machinesState, platform }} />
        <SshConfigHosts {...machines} machinesState={machinesState} />
      </div>
    </>
  );
}
