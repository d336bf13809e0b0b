import { useRef, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { animateNextLayout } from '../animation';
import type { Navigation } from '../navigation';
import { testIDs } from '../testing';
import { HalcyonText } from '../text';
import { fonts } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { BottomSheet, type BottomSheetHandle } from './BottomSheet';
import { ActionSheetRow } from './rows';
import type { ActionSheetOption, ActionSheetSection } from './types';

/** The sheet brings its own motion and shade, so its route only has to let the screen below show through. */
const navigationTransitionConfig = {
  presentation: 'transparentModal',
  animation: 'none',
  headerShown: false,
} as const;

/** The app-wide menu: the screen of the route "ActionSheet". */
export function ActionSheet({ navigation }: { navigation: Navigation }) {
  const { actionMenu, actionSheetDivider } = useTheme();
  const sheet = useRef<BottomSheetHandle>(null);
  const [expandedKey, setExpandedKey] = useState<string>();
  const sections = navigation.getParam<readonly ActionSheetSection[]>('sections', []);
  const rowHeight = navigation.getParam<number>('rowHeight');
  const onDismiss = navigation.getParam<() => void>('onDismiss');

  const press = (id: string, option: ActionSheetOption) => {
    if (option.renderExpandedArea) {
      animateNextLayout(200);
      setExpandedKey(expandedKey === id ? undefined : id);
      return;
    }
    const isDone = option.onPress?.() === true;
    if (isDone || option.onDismissAfterPress) sheet.current?.close(option.onDismissAfterPress);
  };

  return (
    <BottomSheet
      ref={sheet}
      testID={testIDs.actionSheetId}
      onClosed={() => {
        navigation.pop();
        onDismiss?.();
      }}
    >
      <ScrollView style={{ flexShrink: 1 }} bounces={false}>
        {sections.map((section) => (
          <View key={section.key}>
            {section.title ? (
              <HalcyonText
                role="heading"
                style={[fonts.main.semiBold, styles.title, { color: actionMenu.subtitleTextColor }]}
              >
                {section.title}
              </HalcyonText>
            ) : null}
            {section.data.map((option) => {
              const id = `${section.key} ${option.key}`;
              return (
                <View key={id} style={expandedKey === id && { zIndex: 1 }}>
                  <ActionSheetRow
                    option={option}
                    isExpanded={expandedKey === id}
                    isSelected={option.isSelected}
                    isDisabled={option.isDisabled}
                    height={rowHeight}
                    testID={option.testID}
                    onPress={() => press(id, option)}
                  />
                  {option.isDivider && (
                    <View style={{ height: 8, backgroundColor: actionSheetDivider.backgroundColor }} />
                  )}
                </View>
              );
            })}
          </View>
        ))}
      </ScrollView>
    </BottomSheet>
  );
}
ActionSheet.navigationTransitionConfig = navigationTransitionConfig;

const styles = StyleSheet.create({
  title: { fontSize: 14, marginHorizontal: 20, marginTop: 4, marginBottom: 6 },
});
