/*
 * Draws the permissions screen: a page with three labelled switches, a continue button and a note
 * below it. It keeps no state of its own, so the switch positions come in as props and each touch
 * goes back out through a callback. The rows are described in one table and drawn by a single
 * piece of markup.
 */
import { StyleSheet, View } from 'react-native';
import { tellFirstRun } from '../../base/firstRunAhead';
import { textsOf } from '../../i18n';
import {
  BellIcon,
  balanced,
  CameraIcon,
  HalcyonText,
  ImageIcon,
  KitModal,
  LabeledSwitch,
  space,
  useTheme,
} from '../../kit';
import { ContinueButton } from '../firstRun/PickerList';
import { OnboardingPage } from '../OnboardingPage';

const text = textsOf('UpfrontPermissions');

/**
 * The owner must answer a toggle by passing the changed value back in, or the switch is drawn in
 * its old position.
 */
interface Props {
  visible: boolean;
  isNotificationsEnabled: boolean;
  isPhotosEnabled: boolean;
  isCameraEnabled: boolean;
  toggleNotifications(): void;
  togglePhotos(): void;
  toggleCamera(): void;
  onCtaTap(): void;
  onRequestClose?: () => void;
}
/** Says what the permissions are good for before the device asks for them. */
export function UpfrontPermissionsPresentationalComponent({
  visible,
  onCtaTap,
  onRequestClose,
  ...props
}: Props) {
  // The three switch values and their toggles stay together in props and are read in the table
  // below.
  const { primaryColor, list } = useTheme();
  // Each row holds the icon, the text key of the title, the text key of the reason, the state and
  // the toggle. The const assertion keeps the positions and the literal keys, which text needs to
  // accept them. The index also sets the upper border through Math.sign: row 0 gets width 0, rows
  // 1 and 2 get width 1, so lines appear just between rows.
  const rows = [
    [BellIcon, 'notifications', 'getReminded', props.isNotificationsEnabled, props.toggleNotifications],
    [ImageIcon, 'photos', 'attachPhotos', props.isPhotosEnabled, props.togglePhotos],
    [CameraIcon, 'camera', 'scanPapers', props.isCameraEnabled, props.toggleCamera],
  ] as const;
  return (
    <KitModal visible={visible} animationType="slide" onShow={tellFirstRun} onRequestClose={onRequestClose}>
      <OnboardingPage
        title={text('getMoreFromQuilldex')}
        foot={
          <>
            <ContinueButton onPress={onCtaTap}>{text('continue')}</ContinueButton>
            <HalcyonText look="detail" style={[balanced, styles.note, { color: list.subtitleColor }]}>
              {text('turningSettingsOn')}
            </HalcyonText>
          </>
        }
      >
        <View style={styles.rows}>
          {rows.map(([Icon, title, reason, isOn, toggle], at) => (
            <View
              key={title}
              style={[styles.row, { borderColor: list.dividerColor, borderTopWidth: Math.sign(at) }]}
            >
              <Icon color={primaryColor} />
              <View style={{ flex: 1 }}>
                <LabeledSwitch
                  titleText={text(title)}
                  bodyText={text(reason)}
                  isOn={isOn}
                  onToggle={toggle}
                />
              </View>
            </View>
          ))}
        </View>
      </OnboardingPage>
    </KitModal>
  );
}

const styles = StyleSheet.create({
  rows: { paddingHorizontal: space.xl, paddingTop: space.xxxl },
  row: { flexDirection: 'row', alignItems: 'center', gap: space.lg, paddingVertical: space.md },
  note: { marginTop: space.md, marginHorizontal: space.lg },
});
