import { type ReactNode, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { deployment } from '../../protocol/deployment';
import { HalcyonText, HalcyonTextInput, looks, space, useTheme } from '../kit';
import { COMMON_HOSTS } from './hosts';

const hosts = [
  ['PROD', COMMON_HOSTS.prod],
  ['STAGE', COMMON_HOSTS.stage],
  ['PREPROD3', COMMON_HOSTS.preprod3],
] as const;

const NOTE = '(do not include https://)';

interface Props {
  serviceHost: string;
  setServiceHost(host: string): void;
  children?: ReactNode;
}

/** For those who build the app: which of the service's environments to sign in to. Its texts aren't translated. */
export function ServiceHostSwitcher({ serviceHost, setServiceHost, children }: Props) {
  const { authentication, textColor } = useTheme();
  const [custom, setCustom] = useState<string>(deployment.testHosts.local);
  const [isCustom, setIsCustom] = useState(false);
  const button = (label: string, isOn: boolean, onPress: () => void) => (
    <Pressable key={label} role="button" aria-pressed={isOn} onPress={onPress} style={styles.button}>
      <HalcyonText style={{ ...looks.detail, color: isOn ? authentication.actionColor : textColor }}>
        {label}
      </HalcyonText>
    </Pressable>
  );
  const choose = (host: string, isOwn: boolean) => () => {
    setIsCustom(isOwn);
    setServiceHost(host);
  };
  return (
    <View style={{ flex: 1 }}>
      <View style={styles.row}>
        {hosts.map(([label, host]) => button(label, !isCustom && serviceHost === host, choose(host, false)))}
        {button('CUSTOM', isCustom, choose(custom, true))}
      </View>
      {isCustom && (
        <View style={styles.custom}>
          <HalcyonTextInput
            autoCapitalize="none"
            autoCorrect={false}
            accessibilityLabel="Hostname"
            value={custom}
            onChangeText={setCustom}
            style={{ color: textColor }}
          />
          {button(serviceHost === custom ? '✅✅✅✅✅' : 'Update hostname', true, choose(custom, true))}
          <HalcyonText style={{ ...looks.detail, color: textColor }}>{NOTE}</HalcyonText>
        </View>
      )}
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', justifyContent: 'center', flexWrap: 'wrap' },
  button: { minHeight: 44, paddingHorizontal: space.md, justifyContent: 'center' },
  custom: { alignItems: 'center' },
});
