import type { Translated } from './guide-language';

/** Display texts that are part of a published catalog. This client uses its own translations instead. */
export const CATALOG_LABELS: Record<string, Translated> = {
  title: { en: 'Connect Agent', zh: '连接 Agent' },
  mainstream: { en: 'Connect mainstream agents', zh: '接入主流 Agent' },
  custom: { en: 'Build your own agent', zh: '开发自己的 Agent' },
  integration: { en: 'Integration', zh: '接入' },
  instructions: { en: 'Send the full instruction to the Agent.', zh: '将完整指令发送给 Agent' },
  copy: { en: 'Copy full instructions in one click', zh: '一键复制完整指令' },
  copyMarkdown: { en: 'Copy full instructions in one click', zh: '一键复制完整指令' },
  copyBlock: { en: 'Copy {{type}}', zh: '复制 {{type}}' },
  blockCopied: { en: '{{type}} copied', zh: '{{type}} 已复制' },
  showApiKey: { en: 'Show API Key', zh: '显示 API Key' },
  hideApiKey: { en: 'Hide API Key', zh: '隐藏 API Key' },
  copied: { en: 'Copied', zh: '已复制' },
  failed: { en: 'Copy failed. Please retry.', zh: '复制失败，请重试' },
  notice: {
    en: 'Connected agents can read content available to you in Quorindale. Overseas services may transfer data abroad.',
    zh: '接入后 Agent 能读到你在 Quorindale 里能看到的内容，若接入境外服务数据有可能传到境外。',
  },
  seeAgreement: { en: ' See ', zh: '详见' },
  agreement: { en: 'Terms of Service', zh: '《用户协议》' },
  apiKey: { en: 'API Key', zh: 'API Key' },
  overseas: { en: 'Overseas', zh: '境外' },
  hermesCustomIntro: {
    en: '# Custom Quorindale server for Hermes\n\nConnect to the host-provided Quorindale server using the URL and API key in the setup steps below.\n\n',
    zh: '# 为 Hermes 配置自定义 Quorindale 服务\n\n连接调用方指定的 Quorindale 服务，使用以下步骤填写服务地址和 API Key。\n\n',
  },
  hermesCustomStep: {
    en: '3. Choose **Custom** and enter {{QUORINDALE_BASE_URL}} as the server URL.',
    zh: '3. 选择 **Custom**，服务地址填写 {{QUORINDALE_BASE_URL}}。',
  },
};
