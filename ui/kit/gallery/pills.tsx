/*
 * Shows the kit's pills, selection controls and tooltip bodies on three gallery pages. Pills and
 * Selections keep their values in local state and hand the setters to the controls, so removing a
 * pill, typing or picking a time really changes what is shown. Tips holds no state and only sets
 * ready-made bodies on the theme's tooltip colour. The sample filters and recipients above the
 * pages are just starting values; edits replace the state and leave these constants as they are.
 */
import { type ComponentType, useContext, useState } from 'react';
import { View } from 'react-native';
import * as Kit from '..';
import { HalcyonText as Text } from '../text';
import { Flush, Group, long, nothing, Page } from './frame';

/**
 * Covers the forms a filter label can take here: with an icon, with a profileID instead, and with
 * neither but a long text.
 */
const filters: Record<string, Kit.Filter> = {
  work: { query: 'tag:work', label: 'Work', icon: Kit.TagIcon },
  plans: { query: 'notebook:plans', label: 'Plans for the summer', icon: Kit.NotebookIcon },
  ada: { query: 'author:ada', label: 'Ada Byron', profileID: 'ada' },
  long: { query: 'text', label: long },
};
const recipients: Kit.PillItem[] = [
  { id: 'ada', label: 'Ada' },
  { id: 'nobody', label: 'no address', invalidRecipientWrap: true },
];

function Pills() {
  const [shown, setShown] = useState(filters);
  const [people, setPeople] = useState(recipients);
  const [text, setText] = useState('');
  // Compares filter objects by identity, not by key, so it relies on getting back the very object
  // that was passed in: removing filters.work leaves plans, ada and long. A copy with equal fields
  // would match nothing and remove nothing. Recipients, by contrast, are removed by id.
  const remove = (filter: Kit.Filter) =>
    setShown(Object.fromEntries(Object.entries(shown).filter(([, each]) => each !== filter)));
  return (
    <Page>
      <Flush title="Filters">
        <Kit.FilterArea
          filters={shown}
          onPressDeleteFilter={remove}
          suggestedFilter={{ label: 'Recipes', icon: Kit.NotebookIcon }}
          onPressSuggestedFilter={nothing}
        />
      </Flush>
      <Flush title="Tags">
        <Kit.PillCollection
          selectedTags={new Map(['ideas', 'long'].map((id) => [id, true]))}
          onPressDelete={nothing}
        />
      </Flush>
      <Group title="Recipients">
        <Kit.PillsTextInput
          preInputLabel="To:"
          placeholderText="Name or email"
          inputValue={text}
          onInputChanged={setText}
          selectedPills={people}
          onPressDelete={(id) => setPeople(people.filter((each) => each.id !== id))}
        />
      </Group>
      <Group title="Selected" row>
        <Kit.SelectorPill Icon={Kit.NotebookIcon} label="Recipes" onPress={nothing} onRemove={nothing} />
        <Kit.SelectorPill label={long} onRemove={nothing} />
      </Group>
    </Page>
  );
}

function Selections() {
  const { theme } = useContext(Kit.ThemeContext);
  // Holds one label at most, so activating Travel while Recipes is active makes Recipes inactive;
  // toggling the active row sets undefined again.
  const [dragged, setDragged] = useState<string>();
  // Months count from 0, so this is 14 March 2025, 18:30 local time. The calendar and the time
  // field share this one Date, and what either reports becomes the value of both. The day lies in
  // the past, hence allowsPast on the calendar.
  const [moment, setMoment] = useState(() => new Date(2025, 2, 14, 18, 30));
  const [amount, setAmount] = useState(30);
  const [type, setType] = useState<Kit.RelativeTimeType>(Kit.RelativeTimeType.Minutes);
  return (
    <Page>
      <Flush title="One of several">
        <Kit.RadioButtonList
          buttonShowDividerBottom
          defaultSelection="new"
          buttons={[
            { key: 'new', content: <Text>A new note</Text> },
            { key: 'long', content: <Text style={{ flex: 1 }}>{long}</Text> },
          ]}
        />
      </Flush>
      <Flush title="In any order">
        {['Recipes', 'Travel'].map((label) => (
          <Kit.SortableRow
            key={label}
            active={dragged === label}
            toggleRowActive={() => setDragged(dragged === label ? undefined : label)}
          >
            <Kit.SettingsRow text={label} />
          </Kit.SortableRow>
        ))}
      </Flush>
      <Flush title={`${amount} ${type}`}>
        <Kit.RelativeTimePicker
          amount={amount}
          type={type}
          onChangeAmount={setAmount}
          onChangeType={setType}
        />
      </Flush>
      <Flush title="A day that was, and its time">
        <Kit.MonthCalendar allowsPast value={moment} onChange={setMoment} />
        <Kit.TimeField
          accessibilityLabel="Time"
          value={moment}
          onChange={setMoment}
          style={{ minHeight: 44, color: theme.primaryColor }}
        />
      </Flush>
      <Group title="In a box" row>
        <Kit.TextButtonWithBorder
          text="Show all"
          buttonStyles={{
            container: { borderColor: theme.primaryColor },
            text: { color: theme.primaryColor },
          }}
        />
      </Group>
    </Page>
  );
}

/**
 * The bodies are shown without the tooltip around them, so the page supplies the background,
 * padding and rounded corners itself. The series body gets one completed step of three, while the
 * navigation body gets 0 of 0, the case without any steps.
 */
function Tips() {
  const { theme } = useContext(Kit.ThemeContext);
  const { backgroundColor } = theme.personalizedOnboarding.tooltip;
  const progress = { completedSteps: 1, totalSteps: 3 };
  const bodies = {
    simple: <Kit.SimpleTooltipBody title="Keep notes together" body={long} onPress={nothing} />,
    series: (
      <Kit.SeriesTooltipBody
        title="Make a list"
        body={long}
        progress={progress}
        onNext={nothing}
        onSkipButtonPress={nothing}
      />
    ),
    navigation: <Kit.NavAllNotesBasicUserTooltip progress={{ completedSteps: 0, totalSteps: 0 }} />,
    email: <Kit.NoteEditorEmailACopyTooltip />,
  };
  return (
    <Page>
      <Group title="What tooltips say">
        {Object.entries(bodies).map(([name, body]) => (
          <View key={name} style={{ alignSelf: 'flex-start', padding: 16, borderRadius: 8, backgroundColor }}>
            {body}
          </View>
        ))}
      </Group>
    </Page>
  );
}

export const pillPages: Record<string, ComponentType> = { pills: Pills, selections: Selections, tips: Tips };
