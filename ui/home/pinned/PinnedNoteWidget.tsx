/*
 * Shows the widget for one pinned note, or an invitation to choose one if nothing is pinned. The
 * id in the widget's data decides everything: which options the menu has, whether the header can
 * be pressed, and what is drawn. Choosing and replacing both lead to the note picker, opened near
 * the present note. The note's page is loaded late, once the widget has come near the visible
 * area.
 */
import { useState } from 'react';
import { useShowNoteEditor } from '../../app/shell/accessors';
import { gql, useSubscription } from '../../data';
import { textsOf } from '../../i18n';
import { PinIcon, UnpinIcon, useAnyNavigation, useTheme } from '../../kit';
import { unpinNote, unpinQuietly } from '../../notes/options/pinning';
import { openedFromHome } from '../cards/HomeNoteCard';
import { WhenNear } from '../frame/WhenNear';
import { optionToGo, Widget, type WidgetOption, WidgetOptionKeys } from '../frame/Widget';
import { WidgetEmptyState } from '../frame/WidgetEmptyState';
import { useWidgetEvents } from '../widgetEvents';
import type { WidgetProps } from '../widgets';
import { PinnedNoteView } from './PinnedNoteView';

const text = textsOf('Home');

/**
 * Tells where the pinned note lives, so that the picker can open there. Only a notebook can have a
 * stack, hence the fragment.
 */
const pinnedPlaceQuery = gql(`query PinnedPlace($id: String!) {
  Note(id: $id) { parent { id type ... on Notebook { stack { id } } } }
}`);

export function PinnedNoteWidget(props: WidgetProps) {
  const record = useWidgetEvents(props, 'PinnedNote', 'pinnednote');
  const { home, emptyStateAssets } = useTheme();
  // The board's own record is there from the first drawing.
  const id = props.widgetData.contentProvider?.id;
  const { data: place } = useSubscription(pinnedPlaceQuery, { id: id ?? '' }, { skip: !id });
  const navigation = useAnyNavigation();
  const showNoteEditor = useShowNoteEditor();

  // Used just where an id exists: in the options of a pinned note, the header press and the
  // preview.
  const openNote = () => void showNoteEditor(id, { noteViewEvent: openedFromHome });
  // Opens the picker with the containers of the present note expanded. For a note in notebook N of
  // stack S it passes N and S and no space; for one directly in a workspace it passes that space
  // alone. Before the place is known, or with nothing pinned, all three are undefined and the
  // picker still opens.
  const select = (showReplaceTitle = false) => {
    const container = (kind: string) => (place?.type === kind ? place.id : undefined);
    navigation.navigate('SelectNoteStack', {
      isPinModeEnabled: true,
      isBackButtonVisible: true,
      showReplaceTitle,
      ...(id && { pinnedNoteID: id }),
      expandedNotebookID: container('Notebook'),
      expandedStackID: place?.stack?.id,
      expandedSpaceID: container('Workspace'),
    });
  };

  // A pinned note can be opened, replaced or unpinned; without one, the single option is to choose
  // a note.
  const options: WidgetOption[] = id
    ? [
        optionToGo(WidgetOptionKeys.OpenNote, 'openNote', () => {
          record('overflow>open-pinned-note');
          openNote();
        }),
        {
          key: WidgetOptionKeys.ReplacePinned,
          title: text('replacePinned'),
          image: PinIcon,
          // The one call that passes true, so the picker gets showReplaceTitle here and not when a
          // first note is chosen or an unavailable one is exchanged.
          onDismissAfterPress: () => {
            record('overflow>pin-different-note');
            select(true);
          },
        },
        {
          key: WidgetOptionKeys.Unpin,
          title: text('unpinNote'),
          image: UnpinIcon,
          onPress: () => {
            record('overflow>unpin-note');
            void unpinNote(id);
            return true;
          },
        },
      ]
    : [
        {
          key: WidgetOptionKeys.SelectPinned,
          title: text('selectPinnned'),
          image: PinIcon,
          // Wrapped in a function so that an argument given to the callback can't end up as
          // showReplaceTitle.
          onDismissAfterPress: () => select(),
        },
      ];

  // The widget's distance from the top of its parent, unknown until the first layout. WhenNear
  // gets it to tell when the widget is close.
  const [top, setTop] = useState<number>();
  // Goes from false to true and is not set back, so scrolling away doesn't unload the note's page
  // and make it load again on return.
  const [isNear, setIsNear] = useState(false);
  return (
    <Widget
      {...props}
      options={options}
      onLayout={({ nativeEvent: { layout } }) => setTop(layout.y)}
      {...(id && { onHeaderPress: openNote })}
      handleOnRemove={(isRemoved) => {
        // Taking the widget off the board unpins its note as well. Nothing is done if isRemoved is
        // false or no note was pinned.
        if (isRemoved && id) void unpinQuietly(id);
      }}
      renderContent={() =>
        id ? (
          <>
            <WhenNear top={top} onNear={() => setIsNear(true)} />
            <PinnedNoteView
              id={id}
              isNear={isNear}
              onPress={() => {
                // The preview and the menu open the note in the same way but are recorded under
                // different names, which is why the record is made here and not in openNote.
                record('open-pinned-note');
                openNote();
              }}
              errorStateComponent={
                <WidgetEmptyState
                  imageSrc={home.pinnedErrorSrc}
                  descText={text('pinnedNotAvailable')}
                  ctaText={text('selectNoteToPin')}
                  onPress={() => select()}
                />
              }
            />
          </>
        ) : (
          <WidgetEmptyState
            imageSrc={emptyStateAssets.emptyPinnedWidgetSrc}
            descText={text('pinnedEmptyDescText')}
            ctaText={text('selectNoteToPin')}
            onPress={() => {
              record('empty-state>call-to-action');
              select();
            }}
          />
        )
      }
    />
  );
}
