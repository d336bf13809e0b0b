/*
 * Shows a screen with three tabs and one panel for their content. The id of the chosen tab is kept
 * in state and looked up in a map of components, so a press on a tab swaps what is mounted in the
 * panel. The help button, which pushes the questions screen, is built once and placed either in
 * the header inside the screen or in the bar, depending on whether there is a large title.
 */
import { type ComponentType, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { textsOf } from '../../i18n';
import {
  HeaderImageButton,
  HelpIcon,
  space,
  TabComponent,
  useHasLargeTitle,
  useNavigation,
  useTheme,
} from '../../kit';
import { ActivityHeader } from './ActivityHeader';
import { Goals } from './goals/Goals';
import { StatsTab } from './stats/StatsTab';

const text = textsOf('UserActivity');

const UserActivityTab = { Goals: 'Goals', Achievements: 'Achievements', Stats: 'Stats' } as const;
type UserActivityTab = (typeof UserActivityTab)[keyof typeof UserActivityTab];
/**
 * Typed as a full record, so a tab id added above doesn't compile until it has a component here.
 */
const contents: Record<UserActivityTab, ComponentType> = {
  Goals,
  // Nothing can be achieved yet.
  Achievements: () => null,
  Stats: StatsTab,
};

/** The user's goal with its levels, and what the account holds. */
export const UserActivity: Screen = () => {
  const { bgPrimaryColor, textColor, myActivity } = useTheme();
  const { push } = useNavigation<'UserActivityStack'>();
  const [shown, setShown] = useState<UserActivityTab>(UserActivityTab.Goals);
  const questions = (
    <HeaderImageButton
      image={HelpIcon}
      tintColor={textColor}
      accessibilityLabel={text('frequentlyAskedQuestions')}
      onPress={() => push('UserActivityFaqStack')}
    />
  );
  // The bar has room for both where the large title has none.
  const hasLargeTitle = useHasLargeTitle();
  // With a large title the spread is of `false`, which adds no properties, so the bar then gets
  // neither title nor buttons.
  useBar({ isList: true, ...(!hasLargeTitle && { title: text('myActivity'), buttons: questions }) });
  // The capital letter matters: JSX takes a lowercase tag for a built-in element. Since each tab
  // has another component type, switching unmounts the previous one and its local state is lost.
  const Content = contents[shown];
  return (
    <View style={[styles.fill, { backgroundColor: bgPrimaryColor }]}>
      {hasLargeTitle && (
        <ActivityHeader>
          <View style={styles.questions}>{questions}</View>
        </ActivityHeader>
      )}
      <TabComponent
        accessibilityLabel={text('myActivity')}
        tabs={[
          { id: UserActivityTab.Goals, tabLabel: text('goals') },
          { id: UserActivityTab.Achievements, tabLabel: text('achievements') },
          { id: UserActivityTab.Stats, tabLabel: text('stats') },
        ]}
        defaultSelectedTabId={0}
        onNavigate={(id) => setShown(id as UserActivityTab)}
      />
      <View style={[styles.fill, { backgroundColor: myActivity.panelBackgroundColor }]}>
        <Content />
      </View>
    </View>
  );
};

const styles = StyleSheet.create({
  fill: { flex: 1 },
  questions: { marginEnd: space.xl },
});
