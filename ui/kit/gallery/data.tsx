/*
 * Shows the controls that read account data: lists of locations, note rows, names and people. On
 * import, one table of made-up answers is registered with `testDataLayer`, before any page
 * renders, so that layer can answer without an account. Ids join the two halves: a location such
 * as 'packing' on a page is the same id that the table builds notes for. The one piece of shared
 * state that changes is `person`, a module variable that the `me` answer reads and `LongPerson`
 * replaces. The pages leave through `dataPages`, keyed by the name under which the gallery opens
 * them.
 */
import { type ComponentType, useContext, useState } from 'react';
import { View } from 'react-native';
import { testDataLayer } from '../../data/testDataLayer';
import * as Kit from '..';
import { Group, long, nothing, Page } from './frame';

/** A picture with two colours, so that its edge shows. */
const portrait = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="60" height="60"><rect width="60" height="60" fill="#7C5CD6"/><circle cx="30" cy="30" r="18" fill="#FFE06B"/></svg>',
)}`;

/** What the data layer of an account would answer; `Stack:None` and the like are missing. */
const labels: Record<string, string> = { ideas: 'Ideas', long };
/**
 * The order counts. The last title has index 3, so `NotesInParent` gives it an id such as 'packing
 * 3', and ids with that ending are the ones `Note` reports as not editable.
 */
const mine = ['Shopping list', long, 'Packing', 'Theirs, only to read'];
/**
 * Builds a notebook as the list answers hold it. Its children use their titles as ids, unlike
 * `NotesInParent`, where the same notes are called 'packing 0' and so on. The id 'empty' gets no
 * children, to show a notebook without notes.
 */
const place = (id: string, label: string) => ({
  id,
  type: 'Notebook',
  label,
  inWorkspace: false,
  stack: null,
  children: id === 'empty' ? [] : mine.map((title) => ({ id: title, type: 'Note', label: title })),
});
/**
 * Declared with `let` because `me` returns whatever object is here at the time of the call. A
 * change puts a new object in its place instead of altering this one.
 */
let person = {
  email: 'ada@example.org',
  name: 'Ada Byron',
  photoUrl: portrait,
  created: Date.UTC(2019, 2, 5),
  businessName: '',
};
testDataLayer({
  Notebook: ({ id }) => ({ label: labels[String(id)] }),
  StackList: () => ({
    list: [{ id: 'travel', type: 'Stack', label: 'Travel', notebooks: [place('packing', 'Packing lists')] }],
  }),
  NotebookList: () => ({
    list: [place('recipes', 'Recipes'), place('trips', long), place('empty', 'Empty')],
  }),
  WorkspaceList: () => ({ list: [{ id: 'team', type: 'Workspace', label: 'Team', children: [] }] }),
  Tag: ({ id }) => ({ label: labels[String(id)] }),
  Profile: ({ id }) => ({ id, username: id, label: id, photoUrl: portrait, email: null }),
  Workspace: ({ id }) => ({ label: labels[String(id)] }),
  // Answers the same three notebooks for any stack. The counts repeat what `NotesInParent` gives
  // for 'packing' (4, the length of `mine`) and 'trips' (10,000), so change them together.
  Stack: () => ({
    children: [
      { id: 'packing', label: 'Packing lists', childrenCount: 4 },
      { id: 'empty', label: 'Empty', childrenCount: 0 },
      { id: 'trips', label: long, childrenCount: 10_000 },
    ],
  }),
  // Makes 10,000 notes for 'trips' and four for any other notebook. The first four take their
  // labels from `mine`; after that the index is past its end and the label is made up, so note 4
  // of 'trips' is 'trips 4' with the label 'Trip 4'.
  NotesInParent: ({ notebookId }) => ({
    list: Array.from({ length: notebookId === 'trips' ? 10_000 : mine.length }, (_, at) => ({
      id: `${notebookId} ${at}`,
      label: mine[at] ?? `Trip ${at}`,
    })),
  }),
  NotebooksInWorkspace: () => ({ list: [] }),
  NotesInWorkspace: () => ({
    list: [
      { id: 'a', label: 'Minutes' },
      { id: 'b', label: 'Plan' },
    ],
  }),
  // The right to edit is read off the end of the id. 'packing 3' may not be edited, while 'trips
  // 13' may, since the space before the 3 is part of the test.
  Note: ({ id }) => ({ CommandPolicy: { canEditContent: !String(id).endsWith(' 3') } }),
  me: () => person,
});

/**
 * The stack starts open with its notebook 'packing' open inside it, so notes are in view at once.
 * The map adds what all four have in common; the cast is there because `type` widens to a plain
 * string in an array literal without a declared type.
 */
const locations: Kit.Location[] = [
  { type: 'Stack', id: 'travel', label: 'Travel', isExpanded: true, expandedNotebookId: 'packing' },
  { type: 'Notebook', id: 'recipes', label: 'Recipes' },
  { type: 'Workspace', id: 'team', label: 'Team', isExpanded: true },
  { type: 'Notebook', id: 'trips', label: long },
].map((location) => ({ ...location, canExpand: true, showDivider: true }) as Kit.Location);
/**
 * Starts with 'packing 0' (Shopping list) chosen and 'packing 2' (Packing) pinned, so both states
 * show in one list. Pressing the chosen note again sets the id to '', which matches no note, and
 * so clears the choice.
 */
function Locations() {
  const [chosen, setChosen] = useState<string>('packing 0');
  return (
    <Kit.LocationList
      testID="locations"
      locations={locations}
      header={<Kit.HeaderLarge title="Select a note" />}
      disableViewOnlyNotes
      selectedNoteId={chosen}
      pinnedNoteId="packing 2"
      onSelectNote={(id) => setChosen(id === chosen ? '' : id)}
    />
  );
}
/**
 * Opens 'trips', the one notebook for which `NotesInParent` answers with 10,000 notes, to try the
 * list at that length.
 */
const tenThousand: Kit.Location[] = [
  { type: 'Notebook', id: 'trips', label: 'Trips', canExpand: true, isExpanded: true },
];
const LongLocations = () => (
  <Kit.LocationList locations={tenThousand} disableViewOnlyNotes onSelectNote={nothing} />
);
/**
 * Puts the states of a note row under each other, with short and long labels. The id 'x 3' is
 * chosen for its ending: `Note` answers that it cannot be edited, which is what
 * `disableViewOnlyNotes` is about.
 */
const Choices = () => (
  <Page>
    <Kit.SelectableNoteRow id="a" label="Shopping list" showDivider onPress={nothing} />
    <Kit.SelectableNoteRow id="b" label={long} isSelected showDivider onPress={nothing} />
    <Kit.SelectableNoteRow id="c" label={long} isPinned showDivider onPress={nothing} />
    <Kit.SelectableNoteRow id="d" label="Packing" isPinned isPinnedSelected showDivider onPress={nothing} />
    <Kit.SelectableNoteRow id="e" label="Packing" isPinned isSelected showDivider onPress={nothing} />
    <Kit.SelectableNoteRow id="x 3" label="Only to read" disableViewOnlyNotes showDivider onPress={nothing} />
    <Kit.SelectableNoteRow
      id="f"
      label="Found by search"
      noteSearchStr="sea"
      nestingLevel={1}
      onPress={nothing}
    />
    <Group title="Arrows" row>
      <Kit.ExpandCollapseArrow isExpanded={false} />
      <Kit.ExpandCollapseArrow isExpanded />
    </Group>
  </Page>
);

/**
 * The header titles are given just a node, so their text has to come from the data layer. The ids
 * 'ideas' and 'long' are therefore keys of `labels`; another id would get an undefined label.
 */
function Names() {
  const { theme } = useContext(Kit.ThemeContext);
  // `as const` keeps 'row' a literal type; as a plain string it would not fit `flexDirection` in a
  // style.
  const bar = {
    flexDirection: 'row',
    height: 56,
    paddingHorizontal: 16,
    backgroundColor: theme.navbar.backgroundColor,
  } as const;
  return (
    <Page>
      <View style={{ paddingHorizontal: 16, gap: 16 }}>
        <Kit.NodeLabelTextInput
          nameTextInput=""
          placeholderText="Notebook name"
          icon={Kit.NotebookIcon}
          multiline={false}
          onNameChanged={nothing}
        />
        <Kit.NodeLabelTextInput
          nameTextInput={long}
          icon={Kit.TagIcon}
          multiline={false}
          onNameChanged={nothing}
        />
        <Kit.NodeLabelTextInput nameTextInput="No picture" onNameChanged={nothing} />
      </View>
      <Group title="In a header">
        <View style={bar}>
          <Kit.NodeLabelHeaderTitle node={{ id: 'ideas', type: 'Notebook' }} icon={Kit.NotebookIcon} />
        </View>
        <View style={bar}>
          <Kit.NodeLabelHeaderTitle
            node={{ id: 'ideas', type: 'Workspace' }}
            icon={Kit.SpaceIcon}
            subtitle="12 members"
          />
        </View>
        <View style={bar}>
          <Kit.NodeLabelHeaderTitle
            node={{ id: 'long', type: 'Workspace' }}
            icon={Kit.SpaceIcon}
            subtitle={long}
          />
        </View>
      </Group>
    </Page>
  );
}

const progress = {
  backgroundSyncPercent: 40,
  adaptiveDownsyncType: '',
  syncProgressType: '',
  loading: false,
};
/**
 * The first banner stands outside the providers and sees the default sync contexts. The other two
 * sit inside them and get a sync at 40 percent, once with a circle of 30 and once with the default
 * size.
 */
function People() {
  const ring = { shouldShowLimitedSyncUI: true, syncProgressType: 'None' };
  return (
    <Page>
      <Group title="Who is signed in">
        <View style={{ flexDirection: 'row' }}>
          <Kit.ProfileBanner onPressProfile={nothing} />
        </View>
        <Kit.SyncProgressContext.Provider value={progress}>
          <Kit.SyncStateContext.Provider value={ring}>
            <View style={{ flexDirection: 'row' }}>
              <Kit.ProfileBanner circleSize={30} />
            </View>
            <View style={{ flexDirection: 'row' }}>
              <Kit.ProfileBanner />
            </View>
          </Kit.SyncStateContext.Provider>
        </Kit.SyncProgressContext.Provider>
      </Group>
      <Group title="Pictures" row>
        <Kit.ProfileImage />
        <Kit.ProfileImage circleSize={24} />
        <Kit.ProfileImage circleSize={60} />
        <Kit.ProfileImage source={portrait} />
        <Kit.ProfileImage source={portrait} circleSize={60} />
        <Kit.ProfileImage source={portrait} circleSize={44} style={{ margin: 4 }} />
      </Group>
    </Page>
  );
}
/**
 * Shows `People` with a very long name and business name. `person` is replaced during the first
 * render, and setting state there makes React render this component again before its children, so
 * `People` already reads the new object. `isReady` keeps that from repeating without end. The new
 * name outlives the page, because `person` belongs to the module.
 */
function LongPerson() {
  const [isReady, setIsReady] = useState(false);
  if (!isReady) {
    person = { ...person, name: long, businessName: `${long}, Ltd.` };
    setIsReady(true);
  }
  return <People />;
}

export const dataPages: Record<string, ComponentType> = {
  locations: Locations,
  longLocations: LongLocations,
  choices: Choices,
  names: Names,
  people: People,
  longPerson: LongPerson,
};
