/*
 * Lets a story declare its settings simply by reading them, and draws the controls that change
 * them. A read on StorySettings returns the present value and records the setting, and
 * SettingsPanel turns the recorded list into controls. A control reports its new value under the
 * setting's key; the owner stores it and builds the next StorySettings from the stored values.
 */
import { View } from 'react-native';
import { PositionSlider } from '../../editor/attachments/audio/PositionSlider';
import { HalcyonText, LabeledSwitch, ListSectionHeader, SettingsRow, space } from '../../kit';

/**
 * Bounds of a slider. max must be greater than min, because positions are divided by their
 * difference, and the width should be a multiple of step so that rounding can't pass max.
 */
interface Range {
  min: number;
  max: number;
  step: number;
}
type Kind =
  | { type: 'switch'; value: boolean }
  | { type: 'text'; value: string }
  | { type: 'number'; value: number; range?: Range }
  | { type: 'choice'; value: string | number; options: Readonly<Record<string, string | number>> };
type Setting = Kind & { key: string; label: string; group?: string };

/** What has been changed, under the keys of the settings. */
export type Values = Readonly<Record<string, Setting['value']>>;

/** The values that a story reads while it is drawn. Reading a value also adds its setting to the panel. */
export class StorySettings {
  /**
   * Holds the settings in the order in which they were read, which is also their order within a
   * group of the panel. Nothing clears it, so an instance serves a single drawing.
   */
  readonly read: Setting[] = [];
  private readonly values: Values;
  constructor(values: Values) {
    this.values = values;
  }

  switch(label: string, first = false, group?: string): boolean {
    return this.add({ type: 'switch', value: first }, label, group);
  }
  text(label: string, first: string, group?: string): string {
    return this.add({ type: 'text', value: first }, label, group);
  }
  number(label: string, first: number, range?: Range, group?: string): number {
    return this.add({ type: 'number', value: first, ...(range && { range }) }, label, group);
  }
  choice<T extends string | number>(
    label: string,
    options: Readonly<Record<string, T>>,
    first: T,
    group?: string,
  ): T {
    // The cast holds as long as the stored value came from these options, so a key must not be
    // shared with a setting of another type.
    return this.add({ type: 'choice', value: first, options }, label, group) as T;
  }

  private add<K extends Kind>(kind: K, label: string, group?: string): K['value'] {
    // 'Title' in the group 'Header' gives 'Header/Title', and without a group '/Title'. Two
    // settings of a story with the same group and label would share one value and one React key.
    const key = `${group ?? ''}/${label}`;
    // With ?? a chosen false, 0 or empty text is kept; || would bring back the story's first
    // value.
    const value = (this.values[key] as K['value']) ?? kind.value;
    // value comes after the spread, so the present value replaces the first one that kind carries.
    this.read.push({ ...kind, value, key, label, ...(group && { group }) } as Setting);
    return value;
  }
}

interface ControlProps {
  setting: Setting;
  onChange(value: Setting['value']): void;
}
/**
 * Switching on the type narrows the setting, so that the value and options have the right types in
 * each branch. A new kind needs a branch here as well as a method on StorySettings.
 */
function Control({ setting, onChange }: ControlProps) {
  const { label } = setting;
  switch (setting.type) {
    case 'switch':
      return (
        <View style={{ paddingHorizontal: space.lg }}>
          <LabeledSwitch titleText={label} isOn={setting.value} onToggle={onChange} />
        </View>
      );
    case 'text':
      return (
        <>
          <Name text={label} />
          <SettingsRow
            text={label}
            inputText={setting.value}
            onInputTextChange={(_, text) => onChange(text)}
          />
        </>
      );
    case 'number': {
      const { value, range = { min: -500, max: 500, step: 5 } } = setting;
      const { min, max, step } = range;
      // Turns a slider position from 0 to 1 into the nearest step, counted from min. With -500,
      // 500 and 5, the position 0.503 is 503 above min, or 100.6 steps; that rounds to 101 steps,
      // or 505, and gives 5.
      const choose = (part: number) => onChange(min + Math.round((part * (max - min)) / step) * step);
      return (
        <>
          <Name text={`${label}: ${value}`} />
          <View style={{ height: 44, paddingHorizontal: space.lg }}>
            <PositionSlider
              accessibilityLabel={label}
              value={(value - min) / (max - min)}
              valueText={String(value)}
              onSlide={choose}
              onChoose={choose}
            />
          </View>
        </>
      );
    }
    case 'choice':
      return (
        <View role="radiogroup" accessibilityLabel={label}>
          <Name text={label} />
          {Object.entries(setting.options).map(([name, value]) => (
            <SettingsRow
              key={name}
              text={name}
              isSelected={value === setting.value}
              onPress={() => onChange(value)}
            />
          ))}
        </View>
      );
  }
}
const Name = ({ text }: { text: string }) => (
  <HalcyonText look="detail" style={{ paddingHorizontal: space.lg, paddingTop: space.md }}>
    {text}
  </HalcyonText>
);

interface PanelProps {
  /**
   * Groups appear in the order of their first setting: settings read in the groups A, none, B, A
   * are shown as none, A, B.
   */
  settings: readonly Setting[];
  onChange(key: string, value: Setting['value']): void;
}
/** The settings without a group come first. */
export const SettingsPanel = ({ settings, onChange }: PanelProps) =>
  [undefined, ...new Set(settings.flatMap(({ group }) => group ?? []))].map((group) => (
    <View key={group ?? ''} style={group ? { paddingTop: space.xl } : undefined}>
      {group && <ListSectionHeader title={group} />}
      {settings
        .filter((setting) => setting.group === group)
        .map((setting) => (
          <Control key={setting.key} setting={setting} onChange={(value) => onChange(setting.key, value)} />
        ))}
    </View>
  ));
