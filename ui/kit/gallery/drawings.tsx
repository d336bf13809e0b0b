/*
 * Shows the theme's artwork: pictures for empty states and onboarding, moving hints, and small
 * signs. Both components defined as pages here read their artwork from `ThemeContext`, so a change
 * of theme swaps it. Groups of assets are walked with `Object.entries`, so one added to such a
 * group appears without a change here.
 */
import { type ComponentType, useCallback, useContext } from 'react';
import { View } from 'react-native';
import * as Kit from '..';
import type { HintAnimation } from '../theme/lottie';
import { Group, Page } from './frame';
import { HintPictures } from './hints';

function Pictures() {
  const { theme } = useContext(Kit.ThemeContext);
  return (
    <Page>
      <View style={{ flexDirection: 'row', flexWrap: 'wrap', padding: 8 }}>
        {Object.entries(theme.emptyStateAssets).map(([name, Picture]) => (
          <View key={name} style={{ width: '33%', padding: 6 }}>
            <Picture width={110} />
          </View>
        ))}
        <theme.onboarding.welcomeSrc width={110} />
        <theme.onboarding.secondClientUpsell.src width={110} />
      </View>
    </Page>
  );
}

function Film({ source }: { source: () => HintAnimation }) {
  // Keeps the same loader for as long as `source` stays the same, so that `Kit.Film` is not handed
  // a new function on each render and given cause to load again.
  const load = useCallback(() => source().lottie, [source]);
  return <Kit.Film load={load} isPlaying isLooped style={{ width: 110, height: 190 }} />;
}
function Films() {
  const { theme } = useContext(Kit.ThemeContext);
  const { NoteCreation, Navigation, Search } = theme.onboarding.welcomeAnimations;
  const { goalIcons, userIcons, templateIcons } = theme.personalizedOnboarding;
  return (
    <Group title="Hints and signs" row>
      <Film source={NoteCreation} />
      <Film source={Navigation} />
      <Film source={Search} />
      {[goalIcons, userIcons, templateIcons, theme.myActivity.tokens].flatMap((group) =>
        Object.entries(group).map(([name, Sign]) => <Sign key={name} />),
      )}
    </Group>
  );
}

export const drawingPages: Record<string, ComponentType> = {
  pictures: Pictures,
  hintPictures: HintPictures,
  films: Films,
};
