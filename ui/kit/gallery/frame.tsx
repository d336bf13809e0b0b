import type { ReactNode } from 'react';
import { ScrollView, View } from 'react-native';
import * as Kit from '..';

export const long = 'A very long name of something that somebody once typed and never shortened since';
export const nothing = () => {};

/**
 * Without `row` the second style is undefined, which React Native skips, and the children stack in
 * a column.
 */
export function Group({ title, children, row }: { title: string; children: ReactNode; row?: boolean }) {
  return (
    <View style={{ paddingTop: 20 }}>
      <Kit.ListSectionHeader title={title} />
      <View
        style={[
          { padding: 16, gap: 12 },
          row && { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center' },
        ]}
      >
        {children}
      </View>
    </View>
  );
}
/**
 * Leaves out the padding of `Group`, so that children can reach the edges of the screen.
 */
export const Flush = ({ title, children }: { title: string; children: ReactNode }) => (
  <View style={{ paddingTop: 20 }}>
    <Kit.ListSectionHeader title={title} />
    {children}
  </View>
);
export const Page = ({ children }: { children: ReactNode }) => (
  <ScrollView style={{ flex: 1 }} contentContainerStyle={{ paddingBottom: 40 }}>
    {children}
  </ScrollView>
);

/** A bar as the app's navigators draw it. */
export function Bar({ options, right }: { options: Kit.HeaderOptions; right?: ReactNode }) {
  // Without a title an empty flexible view takes its place and still pushes the right side to the
  // edge. `right` wins over `options.headerRight`.
  return (
    <View
      style={[
        { flexDirection: 'row', alignItems: 'center', height: 56, marginBottom: 12 },
        options.headerStyle,
      ]}
    >
      {options.headerBackground}
      <View>{options.headerLeft?.({ title: null })}</View>
      {options.headerTitle ?? <View style={{ flex: 1 }} />}
      <View>{right ?? options.headerRight?.()}</View>
    </View>
  );
}
