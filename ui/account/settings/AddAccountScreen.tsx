import type { Screen, ScreenPropsAndNavigation } from '../../app/navigation/routes';
import { I18NTable, translate } from '../../i18n';
import {
  CancelButton,
  defaultHeaderComponents,
  HeaderButtonsContainer,
  showAlert,
  useNavigation,
} from '../../kit';
import { SignIn } from '../SignIn';

/** Signs in one more account, beside those that are there. */
export const AddAccountScreen: Screen = () => {
  const navigation = useNavigation<'AddAccountStack'>();
  return (
    <SignIn
      addingNewAccount
      navigation={navigation}
      debug={false}
      onLoginSuccessful={navigation.pop}
      onError={(error) => showAlert(translate(I18NTable.Alert, 'error'), error.message)}
    />
  );
};
AddAccountScreen.navigationOptions = ({ navigation, screenProps }: ScreenPropsAndNavigation) => ({
  ...defaultHeaderComponents(navigation, { theme: screenProps.halcyonTheme }),
  headerLeft: () => (
    <HeaderButtonsContainer>
      <CancelButton
        onPress={() => {
          const cancel = navigation.getParam<() => void>('onCancel');
          if (cancel) cancel();
          else navigation.pop();
        }}
      />
    </HeaderButtonsContainer>
  ),
});
