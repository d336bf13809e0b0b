/*
 * Shows either the list of stories or the chosen one, depending on whether chosen is set. A story
 * is a function that gets a StorySettings, and the values it reads while drawing become the
 * controls below it. A changed control updates the values in StoryView, which then draws the story
 * again.
 */
import { useState } from 'react';
import { SafeAreaView, ScrollView, View } from 'react-native';
import { ListSectionHeader, SettingsRow, space, useTheme } from '../../kit';
import { SettingsPanel, StorySettings, type Values } from './settings';
import { type Story, stories } from './stories';

interface Chosen {
  kind: string;
  variant: string;
  draw: Story;
}

/** Lists the kinds of components with their variants, and shows the one that is chosen over its settings. */
export default function Catalogue() {
  const { bgPrimaryColor } = useTheme();
  const [chosen, setChosen] = useState<Chosen>();
  return (
    <View style={{ flex: 1, backgroundColor: bgPrimaryColor }}>
      {chosen ? (
        <StoryView {...chosen} onClose={() => setChosen(undefined)} />
      ) : (
        <ScrollView>
          {stories.map(([kind, variants]) => (
            <View key={kind} style={{ paddingTop: space.lg }}>
              <ListSectionHeader title={kind} />
              {Object.entries(variants).map(([variant, draw]) => (
                <SettingsRow
                  key={variant}
                  text={variant}
                  showRightArrow
                  onPress={() => setChosen({ kind, variant, draw })}
                />
              ))}
            </View>
          ))}
        </ScrollView>
      )}
    </View>
  );
}

function StoryView({ kind, variant, draw, onClose }: Chosen & { onClose(): void }) {
  const { list } = useTheme();
  // Empty at first, so a story starts with the values it names itself. Going back to the list
  // unmounts this state and drops the changes.
  const [values, setValues] = useState<Values>({});
  // A new instance for each render, because its list of read settings just grows; a kept one would
  // show the same controls again and again.
  const settings = new StorySettings(values);
  // Called as a function and before the JSX, since the call fills settings.read. As an element it
  // would run after the length below had been checked.
  const story = draw(settings);
  return (
    <>
      <SettingsRow text={kind} selectedOption={variant} isSelected onPress={onClose} />
      <SafeAreaView style={{ flex: 1, overflow: 'hidden' }}>{story}</SafeAreaView>
      {settings.read.length > 0 && (
        <ScrollView style={{ flex: 1, borderTopWidth: 1, borderTopColor: list.dividerColor }}>
          <SettingsPanel
            settings={settings.read}
            onChange={(key, value) => setValues((before) => ({ ...before, [key]: value }))}
          />
        </ScrollView>
      )}
    </>
  );
}
