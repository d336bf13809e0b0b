/** Names and ids that the whole data layer shares. */
import { names } from '../../core/names';
import { VAULT_USER_CONTEXT } from '../../protocol/ids';
import { QDRS_PREFERENCE_SHORTCUTS } from '../../protocol/service/limits';

export const CoreEntityTypes = names(
  'AccountLimits',
  'Attachment',
  'BetaFeature',
  'Invitation',
  'CadenzoProps',
  'Membership',
  'Message',
  'Note',
  'Notebook',
  'Preferences',
  'Profile',
  'Promotion',
  'SavedSearch',
  'Shortcut',
  'Stack',
  'Tag',
  'Thread',
  'User',
  'Workspace',
);
export type CoreEntityType = keyof typeof CoreEntityTypes;

/**
 * Sync contexts. Neither of the first two names may contain the other, since some code searches for them within longer
 * names.
 */
export const PERSONAL_USER_CONTEXT = 'PersonalUser';
export { VAULT_USER_CONTEXT };
export const VANTLE_CONTEXT = 'VantleContext';

export const PERSONAL_USER_ID = 'User:Personal';
export const VAULT_USER_ID = 'User:Vault';
export const PERSONAL_USER_REF = { id: PERSONAL_USER_ID, type: CoreEntityTypes.User } as const;
export const VAULT_USER_REF = { id: VAULT_USER_ID, type: CoreEntityTypes.User } as const;

export const ACCOUNT_LIMITS_ID = 'AccountLimits:8be2b622-6871-414a-a2de-8228d38a1f09';
export const ACCOUNT_LIMITS_REF = { id: ACCOUNT_LIMITS_ID, type: CoreEntityTypes.AccountLimits } as const;
export const CADENZO_PROPS_ID = 'CadenzoProps:1758d934-71fb-434d-89ad-db71ce0f9c44';

export const PREFERENCE_SHORTCUTS_KEY = QDRS_PREFERENCE_SHORTCUTS;
export const VELLORA_VERSION = '0.1.0';
export const FEATURE_VERSION = '1';
