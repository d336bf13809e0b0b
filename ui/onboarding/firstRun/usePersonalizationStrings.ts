import { useContext, useMemo } from 'react';
import { isRecord } from '../../../core/immutable';
import { CadenzoContext } from '../../data';
import { I18NTable } from '../../i18n';

/** Gives the text for one of the service's keys: the service's own if it has sent one, otherwise the catalogue's. */
export function usePersonalizationStrings(): (key: string) => string {
  const { cadenzoProps, translateCadenzoPartial } = useContext(CadenzoContext);
  const { personalized_onboarding: texts } = cadenzoProps;
  return useMemo(
    () => translateCadenzoPartial(isRecord(texts) ? texts : undefined, I18NTable.PersonalizationOnboarding),
    [texts, translateCadenzoPartial],
  );
}
