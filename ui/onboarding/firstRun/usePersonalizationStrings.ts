import { useContext, useMemo } from 'react';
import { isRecord } from '../../../core/immutable';
import { CadenzoContext } from '../../data';
import { I18NTable } from '../../i18n';

/** The texts of the first run by the service's keys: its own ones, or those of the catalogue. */
export function usePersonalizationStrings(): (key: string) => string {
  const { cadenzoProps, translateCadenzoPartial } = useContext(CadenzoContext);
  const { personalized_onboarding: texts } = cadenzoProps;
  return useMemo(
    () => translateCadenzoPartial(isRecord(texts) ? texts : undefined, I18NTable.PersonalizationOnboarding),
    [texts, translateCadenzoPartial],
  );
}
