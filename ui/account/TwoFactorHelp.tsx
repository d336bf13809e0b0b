import { View } from 'react-native';
import { toQueryString } from '../../core/urls';
import { AddressFrame } from '../../host/web/AddressFrame';
import { HeaderTextButton, host, KitModal, useSafeAreaInsets, useTheme } from '../kit';
import { LoginHeaderBar } from './fields';
import { text } from './texts';

const PAGE = 'TwoStepHelp.action';

interface Props {
  visible: boolean;
  serviceHost: string;
  secondFactorTempToken: string;
  onClose(): void;
}

/** The service's own page on how to get a code; it knows the person by the half of the sign-in that is done. */
export function TwoFactorHelp({ visible, serviceHost, secondFactorTempToken, onClose }: Props) {
  const { bgPrimaryColor } = useTheme();
  const insets = useSafeAreaInsets();
  const targetUrl = `/${PAGE}?${toQueryString({ utm_source: 'halcyon', utm_medium: 'login' })}`;
  const query = toQueryString({ auth: secondFactorTempToken, targetUrl });
  return (
    <KitModal visible={visible} animationType="slide" onRequestClose={onClose}>
      <View style={{ flex: 1, backgroundColor: bgPrimaryColor, paddingTop: insets.top }}>
        <LoginHeaderBar
          title={text('helpTitle')}
          right={<HeaderTextButton onPress={onClose}>{text('helpDone')}</HeaderTextButton>}
        />
        <AddressFrame
          title={text('helpTitle')}
          address={host().resolveAddress(`${serviceHost}/setAuthToken?${query}`)}
          onAddress={(address) => {
            if (!address.includes(PAGE)) onClose();
          }}
        />
      </View>
    </KitModal>
  );
}
