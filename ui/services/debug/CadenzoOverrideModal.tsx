/*
 * Lists experiment branches by section, each with a switch that turns an override on or off. The
 * modal adds a frame and a button to leave, while the list can also be shown without it. The
 * switches read the stored overrides and write them back at once, so leaving has nothing to save.
 */
import { ScrollView, StyleSheet, View } from 'react-native';
import { useCadenzoOverrides } from '../../data';
import {
  DoneButton,
  fonts,
  HalcyonSwitch,
  HalcyonText,
  KitModal,
  space,
  useSafeAreaInsets,
  useTheme,
} from '../../kit';
import { formattedCadenzoSections, type OverrideBranch, switchBranch } from './cadenzoOverrides';

/** For those who build the app: switches experiment branches by hand. */
export const CadenzoOverrideModal = ({ visible, onDone }: { visible: boolean; onDone: () => void }) =>
  visible ? <CadenzoOverrideModalImpl onDone={onDone} /> : null;

/**
 * Split off so that it is mounted only while visible: a closed modal runs none of these hooks and
 * starts afresh when it opens again.
 */
function CadenzoOverrideModalImpl({ onDone }: { onDone: () => void }) {
  const { bgPrimaryColor } = useTheme();
  const { top, bottom } = useSafeAreaInsets();
  return (
    <KitModal onRequestClose={onDone}>
      <View style={{ flex: 1, backgroundColor: bgPrimaryColor, paddingTop: top, paddingBottom: bottom }}>
        <View style={{ alignItems: 'flex-end' }}>
          <DoneButton onPress={onDone} />
        </View>
        <Content />
      </View>
    </KitModal>
  );
}

const help =
  'For information on adding new overrides to this section read over the README in src/settings/cadenzo-overrides';

/**
 * Needs nothing from the modal around it, so another screen can show it as it is.
 */
export function Content() {
  const { list } = useTheme();
  return (
    <ScrollView contentContainerStyle={styles.content}>
      <HalcyonText style={{ color: list.subtitleColor }}>{help}</HalcyonText>
      {formattedCadenzoSections.map(({ key, name, branches }) => (
        <View key={key} style={[styles.section, { borderBottomColor: list.dividerColor }]}>
          <HalcyonText role="heading" style={[fonts.main.semiBold, { fontSize: fonts.md }]}>
            {name}
          </HalcyonText>
          <Section cadenzoBranches={branches} />
        </View>
      ))}
    </ScrollView>
  );
}

/**
 * The overrides are one list of branch keys for all sections. A switch is on when its key is in
 * that list, so a key that stood in two sections would be on in both. A change hands switchBranch
 * the whole list together with this section's branches, and what comes back replaces the whole
 * list.
 */
export function Section({ cadenzoBranches }: { cadenzoBranches: Readonly<Record<string, OverrideBranch>> }) {
  const [overrides, setOverrides] = useCadenzoOverrides();
  return Object.entries(cadenzoBranches).map(([key, { name }]) => (
    <View key={key} style={styles.row}>
      <HalcyonSwitch
        value={overrides.includes(key)}
        accessibilityLabel={name}
        onValueChange={(isOn) => setOverrides(switchBranch(overrides, cadenzoBranches, key, isOn))}
      />
      <HalcyonText style={{ flex: 1 }}>{name}</HalcyonText>
    </View>
  ));
}

const styles = StyleSheet.create({
  content: { padding: space.lg, gap: space.lg },
  section: { gap: space.sm, paddingBottom: space.lg, borderBottomWidth: 1 },
  row: { flexDirection: 'row', alignItems: 'center', gap: space.md, minHeight: 48 },
});
