import { View } from 'react-native';
import { textsOf } from '../../i18n';
import { FixedContentModalFullScreen1Btn, LabeledSwitch, space } from '../../kit';

const text = textsOf('UpfrontPermissions');

interface Props {
  visible: boolean;
  isNotificationsEnabled: boolean;
  isPhotosEnabled: boolean;
  isCameraEnabled: boolean;
  toggleNotifications(): void;
  togglePhotos(): void;
  toggleCamera(): void;
  onCtaTap(): void;
}
/** Says what the permissions are good for before the device asks for them. */
export function UpfrontPermissionsPresentationalComponent({ visible, onCtaTap, ...props }: Props) {
  const rows = [
    ['notifications', 'getReminded', props.isNotificationsEnabled, props.toggleNotifications],
    ['photos', 'attachPhotos', props.isPhotosEnabled, props.togglePhotos],
    ['camera', 'scanPapers', props.isCameraEnabled, props.toggleCamera],
  ] as const;
  return (
    <FixedContentModalFullScreen1Btn
      visible={visible}
      headerText={text('getMoreFromQuilldex')}
      footerText={text('turningSettingsOn')}
      ctaText={text('continue')}
      onCtaTap={onCtaTap}
      renderContent={() => (
        <View style={{ alignSelf: 'stretch', paddingHorizontal: space.xl, gap: space.sm }}>
          {rows.map(([title, reason, isOn, toggle]) => (
            <LabeledSwitch
              key={title}
              titleText={text(title)}
              bodyText={text(reason)}
              isOn={isOn}
              onToggle={toggle}
            />
          ))}
        </View>
      )}
    />
  );
}
