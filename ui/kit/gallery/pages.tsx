/*
 * Collects gallery pages into one map from page key to component, joining those built here with
 * the ones from controls, create and hints. The pages built here show empty states, theme
 * pictures, a full-screen modal, the virtual list with many rows and with none, and lottie
 * animations. Film has the one effect among them: after mounting it fetches player and data, then
 * draws into a div of its own.
 */
import type { AnimationItem } from 'lottie-web';
import { type ComponentType, useContext, useEffect, useRef, useState } from 'react';
import { View } from 'react-native';
import * as Kit from '..';
import { HalcyonText as Text } from '../text';
import type { HintAnimation } from '../theme/lottie';
import { controlPages } from './controls';
import { createPages } from './create';
import { Group, long, Page } from './frame';
import { HintPictures } from './hints';

function Empty() {
  const { theme } = useContext(Kit.ThemeContext);
  return (
    <Kit.EmptyStateContainer
      image={theme.emptyStateAssets.emptyNotesSrc()}
      imageAccessibilityLabel="An empty page"
      mainText="Your first note starts here"
      secondaryText="Tap <b>New note</b> to keep an idea, a list or a picture."
      buttonView={<Kit.CtaButton text="New note" style={{ marginTop: 24, minWidth: 200 }} />}
    />
  );
}

/**
 * The pictures come from the theme's own entries, so one added to emptyStateAssets appears without
 * a change here. An inner width of 374 gives cells of about 123, and 12 of padding leaves 111,
 * just enough for a picture of 110.
 */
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

const nothing = () => {};
const PageModal = () => (
  <Kit.ModalFullScreen2BtnTopHeader
    visible
    animationType="none"
    headerText="Keep this device in step"
    ctaText="Turn on"
    ctaSubText="You can change it later"
    cancelText="Not now"
    onCtaTap={nothing}
  >
    <Text>Content</Text>
  </Kit.ModalFullScreen2BtnTopHeader>
);
/**
 * LongList passes the same 96 as its rowHeight, so the two numbers must agree or rows and their
 * places in the list drift apart.
 */
function NoteRow({ title }: { title: string }) {
  const { theme } = useContext(Kit.ThemeContext);
  return (
    <View
      style={{
        height: 96,
        paddingHorizontal: 16,
        justifyContent: 'center',
        borderBottomWidth: 1,
        borderBottomColor: theme.list.dividerColor,
      }}
    >
      <Text
        numberOfLines={1}
        style={[Kit.fonts.main.semiBold, { fontSize: 18, color: theme.list.titleColor }]}
      >
        {title}
      </Text>
      <Text numberOfLines={2} style={{ fontSize: 15, color: theme.list.subtitleColor }}>
        {`${long}, ${long}`}
      </Text>
    </View>
  );
}
/**
 * Kept outside LongList so that the list gets the same function on each render.
 */
const renderNote = ({ title }: { title: string }) => <NoteRow title={title} />;

function LongList() {
  const [data] = useState(() => Array.from({ length: 10_000 }, (_, id) => ({ id, title: `Note ${id}` })));
  const refresh = Kit.usePullToRefresh();
  return (
    <Kit.VirtualList
      data={data}
      keyOf={({ id }) => String(id)}
      rowHeight={96}
      refresh={refresh}
      renderItem={renderNote}
    />
  );
}

function EmptyList() {
  const { theme } = useContext(Kit.ThemeContext);
  return (
    <Kit.VirtualList
      data={[]}
      keyOf={String}
      rowHeight={96}
      renderItem={() => null}
      header={<Kit.HeaderLarge title="Notes" />}
      empty={
        <Kit.EmptyStateContent
          image={theme.emptyStateAssets.emptyNotesSrc()}
          mainText="It all begins with notes"
          secondaryText="Tap the <b>+ New note</b> button to create a note"
        />
      }
      contentContainerStyle={{ paddingBottom: 96 }}
    />
  );
}

function Film({ source }: { source: () => HintAnimation }) {
  const place = useRef<HTMLDivElement>(null);
  useEffect(() => {
    let player: AnimationItem | undefined;
    // Loads the light player and the animation data side by side and starts only when both have
    // arrived. The dynamic import defers the library until a Film is mounted; the import of
    // AnimationItem at the top is a type and is erased.
    void Promise.all([import('lottie-web/build/player/lottie_light'), source().lottie]).then(
      ([{ default: lottie }, animationData]) => {
        player = lottie.loadAnimation({
          container: place.current!,
          animationData,
          renderer: 'svg',
          loop: true,
        });
      },
    );
    return () => player?.destroy();
  }, [source]);
  // A real DOM element, since lottie needs one as its container. The fixed size keeps the place
  // before the animation has loaded.
  return <div ref={place} style={{ width: 110, height: 190 }} />;
}
/**
 * The animations are passed uncalled, because Film calls source itself and has it as its effect's
 * dependency; an inline arrow here would restart the film on each render.
 */
function Films() {
  const { theme } = useContext(Kit.ThemeContext);
  const { NoteCreation, Navigation, Search } = theme.onboarding.welcomeAnimations;
  const { loadingDust, cookingMagic } = theme.personalizedOnboarding.animations;
  return (
    <Group title="Hints" row>
      <Film source={NoteCreation} />
      <Film source={Navigation} />
      <Film source={Search} />
      <Film source={loadingDust} />
      <Film source={cookingMagic} />
      {Object.entries(theme.myActivity.tokens).map(([name, Token]) => (
        <Token key={name} />
      ))}
    </Group>
  );
}

/**
 * Later spreads win over earlier keys: a page called empty in controlPages would be replaced by
 * the one here, and one in createPages would replace both.
 */
export const pages: Record<string, ComponentType> = {
  ...controlPages,
  empty: Empty,
  pictures: Pictures,
  pageModal: PageModal,
  longList: LongList,
  emptyList: EmptyList,
  hintPictures: HintPictures,
  films: Films,
  ...createPages,
};
