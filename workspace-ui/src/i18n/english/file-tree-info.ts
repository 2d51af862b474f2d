export const fileTreeInfoTexts = {
  file_tree_info_description_agent_endpoints: 'Communication endpoints shared across the account',
  file_tree_info_description_agent_payments: 'Payment capabilities shared across the account',
  file_tree_info_description_agent_root: 'Agent capabilities, tools and experience',
  file_tree_info_description_agent_skills: 'Skill definitions callable across the account',
  file_tree_info_description_agent_tools: 'Tool configuration shared across the account',
  file_tree_info_description_cases: 'Interaction cases used to train experience',
  file_tree_info_description_entities: 'People, projects, organizations and other entities',
  file_tree_info_description_events: 'Key events archived by date',
  file_tree_info_description_experiences: 'Execution experience distilled automatically',
  file_tree_info_description_identity: 'Agent name and persona',
  file_tree_info_description_memories: 'Long-term memory distilled across sessions',
  file_tree_info_description_memory_root: 'Long-term memory and accumulated information',
  file_tree_info_description_peers: 'Context isolated per application or workspace',
  file_tree_info_description_preferences: 'Personalized user preferences',
  file_tree_info_description_privacy: 'Keys and other sensitive settings',
  file_tree_info_description_profile: 'User identity and background',
  file_tree_info_description_resource_root: 'External knowledge the agent can reference',
  file_tree_info_description_session_root: 'Raw session records of the user',
  file_tree_info_description_sessions: 'Conversation and task history',
  file_tree_info_description_shared_resources: 'Knowledge shared by team members',
  file_tree_info_description_skills: 'Skills and tools available to the agent',
  file_tree_info_description_soul: 'Agent behaviour guidelines and boundaries',
  file_tree_info_description_system_root: 'Built-in system resources',
  file_tree_info_description_trajectories: 'Reusable task execution trajectories',
  file_tree_info_description_user_resources: 'Private knowledge resources for this user',
  file_tree_info_description_user_root: 'Context data for the current user',
  file_tree_info_field_path: 'Path',
  file_tree_info_field_trigger_behavior: 'Trigger',
  file_tree_info_trigger_behavior_agent_endpoints:
    'Configured when an integration endpoint is registered for the account',
  file_tree_info_trigger_behavior_agent_payments:
    'Configured when a payment capability is enabled for the account',
  file_tree_info_trigger_behavior_agent_skills:
    'Installed or imported as a shared skill available to every agent',
  file_tree_info_trigger_behavior_agent_tools: 'Configured when a tool is registered for the account',
  file_tree_info_trigger_behavior_cases:
    'A session with a clear task and an evaluable execution result is committed',
  file_tree_info_trigger_behavior_entities:
    'A person, project or organization worth keeping appears in conversation',
  file_tree_info_trigger_behavior_events:
    'An important decision, commitment, arrangement, progress or result appears in dialogue',
  file_tree_info_trigger_behavior_experiences: 'Distilled from task cases and execution trajectories',
  file_tree_info_trigger_behavior_identity:
    'Initialized on the first memory extraction run; later updated by write operations',
  file_tree_info_trigger_behavior_memories:
    'Committed sessions, explicit requests to remember, or continuous extraction from sessions',
  file_tree_info_trigger_behavior_peers:
    'Created when connecting as a specific peer, isolating memory and data by peer_id',
  file_tree_info_trigger_behavior_preferences:
    'The user explicitly states a specific preference, habit or style',
  file_tree_info_trigger_behavior_profile:
    'A stable, explicit user background or working style appears in conversation',
  file_tree_info_trigger_behavior_sessions:
    'Created when a session calls Quorindale; messages, tool calls and archives are saved continuously',
  file_tree_info_trigger_behavior_shared_resources: 'Imported material, uploaded to a shared resource space',
  file_tree_info_trigger_behavior_skills: 'Created, installed or imported as a personal skill',
  file_tree_info_trigger_behavior_soul:
    'Initialized on the first memory extraction run; later adjusted by write operations',
  file_tree_info_trigger_behavior_trajectories:
    'A task containing decisions, tool calls or multi-step execution is committed',
  file_tree_info_trigger_behavior_user_resources:
    'Imported material, uploaded to this user’s private resource directory',
  file_tree_info_trigger_behavior_user_root:
    'Created automatically for the current user. No manual setup needed.',
};
