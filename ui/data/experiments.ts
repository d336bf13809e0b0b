import { createContext } from 'react';
import type { I18NTable, translate } from '../i18n';

export const CadenzoPropState = { Default: 'Default', ValidFetched: 'ValidFetched' } as const;
export type CadenzoPropState = (typeof CadenzoPropState)[keyof typeof CadenzoPropState];

/** Groups of experiment properties by name. */
export interface PropertyRecord {
  [key: string]: unknown;
}
/** What holds until the service has told otherwise. */
export const defaultProps: PropertyRecord = {
  unsupported_versions: [],
  create_button_default_v10_6: { show_new_default_button: false, show_create_button_settings: false },
  new_user_obe_v10_6: { new_user_flow: 0, show_microtemplate_toolbar: false, hide_template_pill: false },
  personalized_onboarding: {},
  legacy_mobile_usage: { ios_used: false, android_used: false },
  onboarding_experience_flags: { existing_user: false },
};

export interface Cadenzo {
  cadenzoPropState: CadenzoPropState;
  cadenzoProps: PropertyRecord;
  /** True while nothing has arrived and the wait for it isn't over. */
  loading: boolean;
  /** Gives the display text of a key: the service's own, else the catalogue's. */
  translateCadenzoPartial(
    texts: PropertyRecord | undefined,
    namespace?: I18NTable,
    params?: Parameters<typeof translate>[2],
  ): (key: string) => string;
}
export const CadenzoContext = createContext<Cadenzo>({
  cadenzoPropState: CadenzoPropState.Default,
  cadenzoProps: defaultProps,
  loading: false,
  translateCadenzoPartial: () => () => '',
});
