/*
 * Holds the texts that explain the well-known nodes of the tree, one entry for each kind. The
 * record is typed over NodeKind, so the compiler rejects a kind without an entry as well as an
 * entry without a kind. The texts are built in a memoised function, so translate runs when they
 * are asked for and not on import. The tree's labels take the result in under "info", where the
 * overrides of a host are merged in, and the hover card gets a single entry to draw.
 */
import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';
import type { NodeKind } from './node-kind';

/**
 * What the hover card says about one kind of node. The row's name and URI are not part of it,
 * since they differ between nodes of the same kind.
 */
export interface NodeInfo {
  /**
   * Required, because the card draws it without a check, unlike the trigger behaviour, which it
   * leaves out together with its label when there is none.
   */
  description: string;
  /** How such a node comes into being. */
  triggerBehavior?: string;
}

/**
 * The translation keys repeat the kind in snake case: userResources has
 * file_tree_info_description_user_resources and file_tree_info_trigger_behavior_user_resources.
 * Kinds that look alike need separate entries, because their place in the tree changes the
 * meaning: user/u1/resources is userResources, the private material of one user, while resources
 * at the top is sharedResources, which the team shares. In the same way, skills are personal and
 * agentSkills belong to the account. The kinds privacy, agentRoot, memoryRoot, resourceRoot,
 * sessionRoot and systemRoot have no trigger behaviour, so their cards show just the name, the
 * description and the path.
 */
export const nodeInfoTexts = memoCopy(
  (): Record<NodeKind, NodeInfo> => ({
    userRoot: {
      description: translate('file_tree_info_description_user_root', '当前用户的上下文数据'),
      triggerBehavior: translate(
        'file_tree_info_trigger_behavior_user_root',
        '根据当前用户身份自动建立，无需手动创建',
      ),
    },
    memories: {
      description: translate('file_tree_info_description_memories', '跨会话沉淀的长期记忆'),
      triggerBehavior: translate(
        'file_tree_info_trigger_behavior_memories',
        '提交会话、主动要求记住信息，或从会话中持续抽取',
      ),
    },
    peers: {
      description: translate('file_tree_info_description_peers', '按应用或工作区隔离的上下文'),
      triggerBehavior: translate(
        'file_tree_info_trigger_behavior_peers',
        '以特定 peer 身份连接时建立，按 peer_id 隔离记忆与资料',
      ),
    },
    privacy: {
      description: translate('file_tree_info_description_privacy', '密钥等敏感配置'),
    },
    userResources: {
      description: translate('file_tree_info_description_user_resources', '该用户的私有知识资料'),
      triggerBehavior: translate(
        'file_tree_info_trigger_behavior_user_resources',
        '导入资料时上传到该用户的私有资源目录',
      ),
    },
    sessions: {
      description: translate('file_tree_info_description_sessions', '对话与任务运行记录'),
      triggerBehavior: translate(
        'file_tree_info_trigger_behavior_sessions',
        '会话调用 Quorindale 时建立，消息、工具调用与归档持续写入',
      ),
    },
    skills: {
      description: translate('file_tree_info_description_skills', 'Agent 可用的技能与工具'),
      triggerBehavior: translate('file_tree_info_trigger_behavior_skills', '作为个人技能被创建、安装或导入'),
    },
    profile: {
      description: translate('file_tree_info_description_profile', '用户身份与背景'),
      triggerBehavior: translate(
        'file_tree_info_trigger_behavior_profile',
        '对话中出现稳定、明确的用户背景或工作方式',
      ),
    },
    preferences: {
      description: translate('file_tree_info_description_preferences', '个性化偏好'),
      triggerBehavior: translate(
        'file_tree_info_trigger_behavior_preferences',
        '用户明确表达某个偏好、习惯或风格',
      ),
    },
    entities: {
      description: translate('file_tree_info_description_entities', '人物、项目、组织等实体'),
      triggerBehavior: translate(
        'file_tree_info_trigger_behavior_entities',
        '对话中出现值得保留的人物、项目或组织',
      ),
    },
    events: {
      description: translate('file_tree_info_description_events', '按日期归档的关键事件'),
      triggerBehavior: translate(
        'file_tree_info_trigger_behavior_events',
        '对话中出现重要决定、承诺、安排、进展或结果',
      ),
    },
    identity: {
      description: translate('file_tree_info_description_identity', 'Agent 名称与人设'),
      triggerBehavior: translate(
        'file_tree_info_trigger_behavior_identity',
        '首次记忆抽取时初始化，之后由写入操作更新',
      ),
    },
    soul: {
      description: translate('file_tree_info_description_soul', 'Agent 行为准则与边界'),
      triggerBehavior: translate(
        'file_tree_info_trigger_behavior_soul',
        '首次记忆抽取时初始化，之后由写入操作调整',
      ),
    },
    cases: {
      description: translate('file_tree_info_description_cases', '用于训练经验的交互案例'),
      triggerBehavior: translate(
        'file_tree_info_trigger_behavior_cases',
        '提交了任务明确、执行结果可评估的会话',
      ),
    },
    trajectories: {
      description: translate('file_tree_info_description_trajectories', '可复用的任务执行轨迹'),
      triggerBehavior: translate(
        'file_tree_info_trigger_behavior_trajectories',
        '提交了包含决策、工具调用或多步执行的任务',
      ),
    },
    experiences: {
      description: translate('file_tree_info_description_experiences', '自动提炼的执行经验'),
      triggerBehavior: translate('file_tree_info_trigger_behavior_experiences', '从任务案例与执行轨迹中提炼'),
    },
    sharedResources: {
      description: translate('file_tree_info_description_shared_resources', '团队成员共享的知识资料'),
      triggerBehavior: translate(
        'file_tree_info_trigger_behavior_shared_resources',
        '导入资料时上传到共享资源空间',
      ),
    },
    agentRoot: {
      description: translate('file_tree_info_description_agent_root', 'Agent 的能力、工具与经验'),
    },
    agentEndpoints: {
      description: translate('file_tree_info_description_agent_endpoints', '账号内共享的通信端点配置'),
      triggerBehavior: translate(
        'file_tree_info_trigger_behavior_agent_endpoints',
        '为账号注册集成端点时配置',
      ),
    },
    agentPayments: {
      description: translate('file_tree_info_description_agent_payments', '账号内共享的支付能力配置'),
      triggerBehavior: translate(
        'file_tree_info_trigger_behavior_agent_payments',
        '为账号开通支付能力时配置',
      ),
    },
    agentSkills: {
      description: translate('file_tree_info_description_agent_skills', '账号内可调用的技能定义'),
      triggerBehavior: translate(
        'file_tree_info_trigger_behavior_agent_skills',
        '作为共享技能安装或导入，供所有 Agent 使用',
      ),
    },
    agentTools: {
      description: translate('file_tree_info_description_agent_tools', '账号内共享的工具配置'),
      triggerBehavior: translate('file_tree_info_trigger_behavior_agent_tools', '为账号注册工具时配置'),
    },
    memoryRoot: {
      description: translate('file_tree_info_description_memory_root', '长期记忆与累积信息'),
    },
    resourceRoot: {
      description: translate('file_tree_info_description_resource_root', 'Agent 可引用的外部知识'),
    },
    sessionRoot: {
      description: translate('file_tree_info_description_session_root', '用户的原始会话记录'),
    },
    systemRoot: {
      description: translate('file_tree_info_description_system_root', '系统内置资源'),
    },
  }),
);
