/*
 * Shows the kit's action sheet as a screen and passes null to `useBar`.
 */
import { ActionSheet, type Navigation } from '../kit';
import { useBar } from './shell/useBar';

export function ActionSheetScreen({ navigation }: { navigation: Navigation }) {
  useBar(null);
  return <ActionSheet navigation={navigation} />;
}
