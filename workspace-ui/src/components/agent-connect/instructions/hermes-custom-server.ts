/*
 * Swaps three parts of the Hermes guide by pattern: the introduction, step 3 and step 4. The
 * patterns depend on the wording and numbering of both language versions, and a part that does not
 * match stays unchanged.
 */
import { translate } from '@workspace-ui/i18n/translate';

const INTRO = /^[\s\S]*?(?=^## )/m;
const SERVICE_STEP =
  /^3\. (?:选择|Choose) \*\*(?:Quorindale Service \(Grastow Cloud\)|Quorindale Managed Service)\*\*.*/m;
/**
 * Runs up to the line that starts step 5, so that step must exist.
 */
const KEY_STEP = /^4\. (?:Corvane 用户|For Corvane,)[\s\S]*?(?=^5\. )/m;

/** Rewrites the Hermes guide, which describes the hosted service, for a server of the user's own. */
export function forCustomHermesServer(guide: string): string {
  const intro = translate(
    '#configure_custom_quorindale_services_for_hermes__to_connect_to_the_quorindale_s',
    '# 为 Hermes 配置自定义 Quorindale 服务\n\n连接调用方指定的 Quorindale 服务，使用以下步骤填写服务地址和 API Key。\n\n',
  );
  // Puts the double-braced mark back in, for `fillGuide` to replace later.
  const serviceStep = translate(
    '3_select_**_custom_**_and_fill_in_{{quorindale_base_url}}_for_the_service_addres',
    '3. 选择 **Custom**，服务地址填写 {QUORINDALE_BASE_URL}。',
    { QUORINDALE_BASE_URL: '{{QUORINDALE_BASE_URL}}' },
  );
  return guide
    .replace(INTRO, () => intro)
    .replace(SERVICE_STEP, () => serviceStep)
    .replace(KEY_STEP, '4. API Key:\n\n{{QUORINDALE_API_KEY_BLOCK}}\n\n');
}
