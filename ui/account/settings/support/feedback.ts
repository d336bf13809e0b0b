/*
 * Builds the address of a feedback survey and opens it in the browser screen. `SendFeedback` asks
 * for the user first, then for the survey's id of that user, and goes no further if either is
 * missing. Language, service level, platform and app version travel along as query parameters.
 */
import { createLogger } from '../../../../core/logger';
import { deployment } from '../../../../protocol/deployment';
import type { OpenRoute } from '../../../base/navigation';
import {
  addEncodedUrlParams,
  getClientVersion,
  UserServiceLevel,
  userIdForQualtricsQuery,
  userInfoForQualtricsQuery,
} from '../../../data';
import { host, isAndroid } from '../../../kit';

const logger = createLogger('settings');
const FORM = `https://${deployment.surveyHost}/jfe/form/SV_cTHqHZ1emGKGCmV`;

interface Locale {
  languageCode?: string;
  languageTag: string;
}
/** The survey's own names of languages. */
export function getQualtricsLanguageCode({ languageCode, languageTag }: Locale): string | undefined {
  // An empty code goes back unchanged, so that the caller's `|| 'en'` applies.
  if (!languageCode) return languageCode;
  // Comparisons below are in lower case: `es-MX` gives `ES`, `es-ES` gives `ES-ES`. For Chinese
  // the script decides, so `zh-TW`, which names none, gives `ZH`.
  const tag = languageTag.toLocaleLowerCase();
  switch (languageCode.toLowerCase()) {
    case 'es':
      return tag.startsWith('es-es') ? 'ES-ES' : 'ES';
    case 'zh':
      return tag.startsWith('zh-hans') ? 'ZH-S' : tag.startsWith('zh-hant') ? 'ZH-T' : 'ZH';
    case 'pt':
      return tag === 'pt-br' ? 'PT-BR' : 'PT';
    case 'nb':
      return 'NO';
    default:
      return languageCode;
  }
}

const tiers: Partial<Record<string, number>> = {
  [UserServiceLevel.Plus]: 2,
  [UserServiceLevel.Premium]: 3,
  [UserServiceLevel.Business]: 4,
};
/**
 * A missing level and one that isn't in the table both count as tier 1.
 */
const getUserTier = (serviceLevel?: string | null): number => tiers[serviceLevel ?? ''] ?? 1;

/** Opens the survey for this person. */
export async function SendFeedback({ navigation }: { navigation: { navigate: OpenRoute } }): Promise<void> {
  try {
    const user = await userInfoForQualtricsQuery.execute({});
    if (!user) return;
    const id = await userIdForQualtricsQuery.execute({});
    if (!id) return logger.error('Failed to fetch the userId');
    const [languageTag = ''] = host().locale.list();
    // The part before the first hyphen is the language: `pt-BR` gives `pt`. With no locale at all
    // both strings are empty.
    const [languageCode = ''] = languageTag.split('-');
    const url = addEncodedUrlParams(`${FORM}?`, {
      Guid: id,
      cl: isAndroid() ? 'An' : 'io',
      Ver: getClientVersion(),
      Br: 'N',
      Q_Language: getQualtricsLanguageCode({ languageCode, languageTag }) || 'en',
      Ti: String(getUserTier(user.serviceLevel)),
    });
    logger.info('Send feedback url ', url);
    navigation.navigate('WebBrowserStack', { url, headerAction: 'done' });
  } catch (error) {
    // A failure is logged and not thrown on, so callers can't tell it from success.
    logger.error('Failed to fetch the user', error);
  }
}
