import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { toError } from '../../core/errors';
import { deployment } from '../../protocol/deployment';
import { gql, useSubscription } from '../data/client';
import { I18NTable, translate } from '../i18n';
import { CtaButton, HalcyonTextInput, host, useTheme } from '../kit';
import { AuthStateEnum, authStateQuery } from './data';
import { LoggedIn } from './LoggedIn';
import { LogoImage, ThemedSplashScreen } from './Splash';

const login = gql<string, { email: string; password: string; host: string }>(
  'mutation SignIn($email: String!, $password: String!, $host: String!) { clientLogin(email: $email, password: $password, serviceHost: $host) { state } }',
);

interface Props {
  debug: boolean;
  addingNewAccount: boolean;
  onError(error: Error): void;
}
/** The signed-in app, or the way into it. The sign-in screens take this place with their own module. */
export function AuthenticationManager({ onError }: Props) {
  const { data: authState, loading } = useSubscription(authStateQuery);
  const isSignedIn = authState === AuthStateEnum.Authorized;
  useEffect(() => {
    if (!loading && !isSignedIn) host().splash.hide();
  }, [loading, isSignedIn]);
  if (loading) return <ThemedSplashScreen />;
  return isSignedIn ? <LoggedIn initialAuthState={authState} /> : <SignIn onError={onError} />;
}

function SignIn({ onError }: Pick<Props, 'onError'>) {
  const { bgPrimaryColor } = useTheme();
  const [email, setEmail] = useState('');
  const [password, setPassword] = useState('');
  const [isBusy, setIsBusy] = useState(false);
  const submit = async () => {
    setIsBusy(true);
    try {
      await login.execute({ email, password, host: `https://${deployment.serviceHost}` });
    } catch (error) {
      onError(toError(error));
    } finally {
      setIsBusy(false);
    }
  };
  const text = (key: string) => translate(I18NTable.Login, key);
  return (
    <ScrollView style={{ backgroundColor: bgPrimaryColor }} contentContainerStyle={styles.page}>
      <LogoImage />
      <View style={styles.fields}>
        <HalcyonTextInput
          value={email}
          onChangeText={setEmail}
          placeholder={text('emailInputFieldPlaceholder')}
          keyboardType="email-address"
          autoCapitalize="none"
          style={styles.field}
          testID="email"
        />
        <HalcyonTextInput
          value={password}
          onChangeText={setPassword}
          placeholder={text('passwordInputFieldPlaceholder')}
          secureTextEntry
          onSubmitEditing={() => void submit()}
          style={styles.field}
          testID="password"
        />
        <CtaButton
          text={text('signin')}
          disabled={isBusy || !email || !password}
          onPress={() => void submit()}
        />
      </View>
    </ScrollView>
  );
}
const styles = StyleSheet.create({
  page: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: 40, padding: 24 },
  fields: { width: 311, gap: 16 },
  field: { height: 44, borderBottomWidth: 1, borderBottomColor: '#8888' },
});
