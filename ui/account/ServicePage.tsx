import type { ReactNode } from 'react';
import { View } from 'react-native';
import { HeaderTextButton, KitModal, useSafeAreaInsets, useTheme } from '../kit';
import { LoginHeaderBar } from './fields';
import { text } from './texts';

interface Props {
  visible?: boolean;
  title: string;
  onClose(): void;
  children: ReactNode;
}

/** Something to read over the sign-in, where what was typed stays. */
export function ServicePage({ visible = true, title, onClose, children }: Props) {
  const { bgPrimaryColor } = useTheme();
  const insets = useSafeAreaInsets();
  return (
    <KitModal visible={visible} animationType="slide" accessibilityLabel={title} onRequestClose={onClose}>
      <View style={{ flex: 1, backgroundColor: bgPrimaryColor, paddingTop: insets.top }}>
        <LoginHeaderBar
          title={title}
          right={<HeaderTextButton onPress={onClose}>{text('helpDone')}</HeaderTextButton>}
        />
        {children}
      </View>
    </KitModal>
  );
}
