import { useContext } from 'react';
import { logger } from '../../../core/logger';
import { AppConfigContext } from '../../app/shell/AppConfig';
import { logFilename } from '../../app/shell/configuration';
import { GlobalPreferenceKeys, useGlobalPreference, useGlobalPreferences } from '../../data';
import { textsOf } from '../../i18n';
import { host, showAlert } from '../../kit';

const text = textsOf('Settings');
const isTracing = (value?: unknown) => value === true;

/** The log as the data layer writes it, or its trace while that is wanted. */
export function useLogFilePath(): string {
  const { tracingConfig } = useContext(AppConfigContext);
  return useGlobalPreference(GlobalPreferenceKeys.TracingEnabled, isTracing)
    ? tracingConfig.filepath
    : `${host().files.documentsDir}/${logFilename}`;
}
/** What is sent: a copy, from which the person may have taken lines. */
export function useEditedLogFilePath(): string {
  const name = useGlobalPreference(GlobalPreferenceKeys.TracingEnabled, isTracing)
    ? 'trace.log'
    : logFilename;
  return `${host().files.cacheDir}/log-email/${name}`;
}

/** Hands the copy over to be sent by e-mail. What was traced has then served its purpose. */
export function usePresentEmailActivityLogDialog(): () => Promise<void> {
  const path = useEditedLogFilePath();
  const globalPrefs = useGlobalPreferences();
  return async () => {
    const { externalIntents } = host();
    try {
      if (!(await externalIntents.isEmailAvailable()))
        return showAlert(text('emailMissingAlertTitle'), text('emailMissingAlertMessage'));
    } catch (error) {
      return logger.error('It is not known whether e-mail can be sent', error);
    }
    try {
      await externalIntents.sendFileByEmail(path, 'Quilldex logs');
      globalPrefs.setValue(false, GlobalPreferenceKeys.TracingEnabled);
    } catch (error) {
      logger.error('The log could not be sent', error);
      showAlert(text('emailFailureAlertTitle'), text('emailFailureAlertMessage'));
    }
  };
}
