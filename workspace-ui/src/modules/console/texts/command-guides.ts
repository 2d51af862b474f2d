import type { QuickStart } from '@workspace-ui/components/command-console/command-list-entry';
import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';
import type { CommandName } from './command-summaries';

export interface CommandGuide {
  description: string;
  examples: readonly string[];
  quickStart?: QuickStart;
}

const SKILL_EXAMPLE =
  'kx add-skill https://code.quorindale.example/quorindale/skills/llm-wiki -p halvet://agent/skills';
const COMPILE_CREATE_EXAMPLE =
  'kx compile create --compile-name <name> --from <source-uri> --to <target-uri> --skill <skill-uri>';
const COMPILE_EXAMPLE = 'kx compile --compile-name <name>';
const COMPILE_GUIDE_URL = 'https://docs.quorindale.example/guides/compile';

export const commandGuides = memoCopy(
  (): Partial<Record<CommandName, CommandGuide>> => ({
    'add-resource': {
      description: translate(
        'console_command_guides_add_resource_description',
        '传入网页链接或仓库地址可直接导入。导入本地文件时，请在浏览器中选择文件。',
      ),
      examples: [
        translate(
          'console_command_guides_add_resource_examples_1',
          'kx add-resource https://code.quorindale.example/quorindale/README_CN.md',
        ),
      ],
    },
    'add-skill': {
      description: translate(
        'console_command_guides_add_skill_description',
        '从远程地址安装 Skill，可通过 -p 选择目标技能目录。',
      ),
      examples: [SKILL_EXAMPLE],
    },
    'add-memory': {
      description: translate(
        'console_command_guides_add_memory_description',
        '将事实、偏好或协作约定写入指定会话，再提交会话以提取记忆。',
      ),
      examples: [
        translate(
          'console_command_guides_add_memory_examples_1',
          'kx add-memory "评审文档优先用表格对比方案" --session-id kx-command-console-demo',
        ),
      ],
    },
    find: {
      description: translate(
        'console_command_guides_find_description',
        '按搜索词在当前上下文中做语义检索，返回匹配的资源、记忆或技能。',
      ),
      examples: [translate('console_command_guides_find_examples_1', 'kx find "Quorindale 有什么价值？"')],
    },
    'compile create': {
      description: translate(
        'console_command_guides_compile_create_description',
        '创建并保存编译配置，包括配置名称、来源目录、输出目录、Skill 和编译要求。创建完成后，使用 compile 按名称执行编译。',
      ),
      examples: [COMPILE_CREATE_EXAMPLE],
      quickStart: {
        documentation: {
          label: translate(
            'console_command_guides_compile_create_quick_start_documentation_label',
            '操作指南',
          ),
          href: COMPILE_GUIDE_URL,
        },
        steps: [
          {
            description: translate(
              'console_command_guides_compile_create_quick_start_steps_1_description',
              '确认当前 Compile Runtime 使用的推理配置可用。内置 HalvetBot Runtime 使用服务端 agent_loop 的 provider 和 model；Runtime 使用Drux接入点时，确认 Quorindale 数据库已完成配置，尚未配置则先在Drux控制台创建并关联。',
            ),
          },
          {
            description: translate(
              'console_command_guides_compile_create_quick_start_steps_2_description',
              '导入资料。使用 add-resource 导入需要编译的资料。',
            ),
          },
          {
            description: translate(
              'console_command_guides_compile_create_quick_start_steps_3_description',
              '创建编译配置。create 只保存配置，不会立即执行编译。',
            ),
            command: COMPILE_CREATE_EXAMPLE,
          },
        ],
      },
    },
    compile: {
      description: translate(
        'console_command_guides_compile_description',
        '基于 kx compile create 创建的编译配置，对已导入 Quorindale 的资料进行读取、整理和加工，并将结果写入目标目录。',
      ),
      examples: [COMPILE_EXAMPLE],
      quickStart: {
        documentation: {
          label: translate('console_command_guides_compile_quick_start_documentation_label', '操作指南'),
          href: COMPILE_GUIDE_URL,
        },
        steps: [
          {
            description: translate(
              'console_command_guides_compile_quick_start_steps_1_description',
              '执行编译。使用已保存的编译配置。',
            ),
            command: COMPILE_EXAMPLE,
          },
          {
            description: translate(
              'console_command_guides_compile_quick_start_steps_2_description',
              '状态查询。使用返回的 task_id 查询执行状态。',
            ),
            command: 'kx task status <task_id>',
          },
        ],
      },
    },
  }),
);
