export const agentConnectTexts = {
  agent_connect_setup_title: 'Set Up {name}',
  _user_agreement_: '"User Agreement"',
  '{blocktype}_copied': '{blockType} copied',
  '#configure_custom_quorindale_services_for_hermes__to_connect_to_the_quorindale_s':
    '# Configure custom Quorindale services for Hermes\n\nTo connect to an Quorindale service of your choice, follow these steps to enter the service address and API key.\n\n',
  '3_select_**_custom_**_and_fill_in_{{quorindale_base_url}}_for_the_service_addres':
    '3. Select **Custom** and enter {QUORINDALE_BASE_URL} as the service address.',
  access: 'access',
  access_to_mainstream_agents: 'Connect Existing Agents',
  after_connecting__the_agent_can_read_that_you_are_in_quorindale__the_content_tha:
    'Once connected, the agent can read the content you can access in Quorindale. If you connect to a service outside China, data may be transferred outside China.',
  agent_access_guide_failed_to_load_: 'Agent access guide failed to load.',
  connection_agent: 'Connect Agent',
  connect_apps: 'Connect Apps',
  copied: 'Copied',
  'copy_{blocktype}': 'Copy {blockType}',
  copy_complete_instructions_with_one_click: 'Copy All Instructions',
  copy_failed__please_try_again: 'Copy failed, please try again',
  developing_your_own_agent: 'Build Your Own Agent',
  for_details__see: 'For details, see',
  hide_api_key: 'Hide API Key',
  loading_agent_access_guide___: 'Loading Agent Access Guide...',
  overseas: 'Outside China',
  retry: 'Retry',
  send_complete_instructions_to_the_agent: 'Send these instructions to your agent.',
  show_api_key: 'Show API Key',
};
