/*
 * Lists the sign-in agreements with their addresses from the start settings, and renders such a
 * list as inline links. The labels and the words between the links follow the interface language,
 * while opening a link is left to the caller.
 */
import { pickText } from '@renderer/language/pick-text';
import { startSettings } from '@renderer/platform/start-settings';
import type { InterfaceLanguage } from '@shared/preferences';
import { Fragment } from 'react';

export interface AgreementLink {
  href: string;
  label: string;
}

const { userAgreementUrl: TERMS_OF_SERVICE_URL, privacyPolicyUrl: PRIVACY_POLICY_URL } =
  startSettings.product;

/** The agreements that a user accepts by signing in to the hosted service. */
export const signInAgreements = (language: InterfaceLanguage): AgreementLink[] => [
  { href: TERMS_OF_SERVICE_URL, label: pickText(language, '《用户服务协议》', 'Terms of Service') },
  { href: PRIVACY_POLICY_URL, label: pickText(language, '《隐私政策》', 'Privacy Policy') },
];

interface AgreementLinksProps {
  agreements: AgreementLink[];
  language: InterfaceLanguage;
  onOpenExternal: (url: string) => void;
}

/** Renders its own leading spaces, so place it directly after the text. */
export function AgreementLinks({ agreements, language, onOpenExternal }: AgreementLinksProps) {
  // The first link gets a space before it in English and nothing in Chinese; later ones get the
  // joining word. The address is the key, so it must be unique in the list.
  return agreements.map(({ href, label }, index) => (
    <Fragment key={href}>
      {index ? pickText(language, '与', ' & ') : pickText(language, '', ' ')}
      <a
        href={href}
        target="_blank"
        rel="noreferrer"
        onClick={(event) => {
          // Stops the anchor's own navigation, so that a click opens the address through the
          // callback alone.
          event.preventDefault();
          onOpenExternal(href);
        }}
      >
        {label}
      </a>
    </Fragment>
  ));
}
