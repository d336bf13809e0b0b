/*
 * Shows the kit's empty state and its virtual list as gallery pages, the list once with ten
 * thousand rows and once with none. The pages take no props and read pictures and colours from the
 * theme context, so a change of theme redraws them. The map at the end ties a page key to its
 * component.
 */
import { type ComponentType, useContext, useState } from 'react';
import { View } from 'react-native';
import * as Kit from '..';
import { HalcyonText as Text } from '../text';
import { long } from './frame';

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
 * The height of 96 has to equal the rowHeight that LongList gives the list, so change both
 * together; the divider lies inside the 96, as React Native counts borders into a height.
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
const renderNote = ({ title }: { title: string }) => <NoteRow title={title} />;

function LongList() {
  // The initialiser function runs for the first render only, so the 10,000 items, Note 0 to Note
  // 9999, are not built again on later renders.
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

/**
 * With no data, keyOf and renderItem only fill required places; header and empty carry what is
 * seen.
 */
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

export const listPages: Record<string, ComponentType> = {
  empty: Empty,
  longList: LongList,
  emptyList: EmptyList,
};
