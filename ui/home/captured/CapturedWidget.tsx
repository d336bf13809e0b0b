/*
 * Shows recently captured notes in five tabs: web clips, images, documents, audio and emails. Web
 * clips and emails each merge three subscriptions by source, while the other three tabs share one
 * component that runs a search. All of them end in `CapturedNotes`, which shows a strip of notes
 * or an empty state that leads to a help page. What the user does is reported through `record`.
 */
import { useMemo } from 'react';
import { mailInAddress } from '../../account/settings/support/QuilldexEmail';
import {
  HELP_LINK,
  homeNotesAttributeSourceQuery,
  incomingEmailAddressQuery,
  MetricName,
  SHARE_EXTENSION_SOURCE,
  useSubscription,
  WidgetSelectedTab,
} from '../../data';
import { type TextKey, textsOf } from '../../i18n';
import { type PictureSource, useAnyNavigation, useTheme } from '../../kit';
import { HorizontalNoteList, type NoteStripReports } from '../cards/HorizontalNoteList';
import { Widget } from '../frame/Widget';
import { WidgetEmptyState } from '../frame/WidgetEmptyState';
import { WidgetTabView } from '../frame/WidgetTabView';
import type { WidgetMetric } from '../homeState';
import { useWidgetEvents } from '../widgetEvents';
import { MAX_HOME_CARDS, type WidgetProps } from '../widgets';
import {
  homeSearchExAudioNotesQuery,
  homeSearchExDocumentNotesQuery,
  homeSearchExImageNotesQuery,
} from './documents';

const text = textsOf('Home');

interface TabProps extends Pick<NoteStripReports, 'onOpenNote'> {
  onEmptyStateCta(): void;
}
/** The sources of clipped notes. If two notes were created at the same time, the one with the earlier source comes first. */
const clipSources = ['web.clip', 'web.clip7', SHARE_EXTENSION_SOURCE] as const;
/**
 * Three entries, as `useNotesFrom` requires. Here, too, the order decides between notes created at
 * the same time.
 */
const mailSources = ['mail.clip', 'qd-clip-gmail', 'mail.smtp'] as const;

export function CapturedWidget(props: WidgetProps) {
  const record = useWidgetEvents(props, 'RecentlyCaptured', 'recent-captured');
  // This only creates elements; a tab's subscriptions start when the tab is mounted. The map stays
  // the same as long as `record` does.
  const tabs = useMemo(() => {
    const reportsOf = (tab: WidgetSelectedTab): TabProps => ({
      onEmptyStateCta: () => record('empty-state>call-to-action', { selectedTab: tab }),
      // Positions are reported from one: the note at index 0 is sent as 1.
      onOpenNote: (index, noteId) =>
        record('open-note', { WidgetSelectedTab: tab, withinWidgetIndex: index + 1, noteId }),
    });
    const { WebClips, Images, Documents, Audio, Emails } = WidgetSelectedTab;
    // The three search tabs have the same component type. Their keys make React mount a new one
    // when the tab changes, rather than give the old one another `kind`.
    return {
      [WebClips]: {
        label: text('capturedWebClipsTab'),
        content: <WebclipsTab {...reportsOf(WebClips)} />,
      },
      [Images]: {
        label: text('capturedImagesTab'),
        content: <SearchTab key={Images} kind="images" {...reportsOf(Images)} />,
      },
      [Documents]: {
        label: text('capturedDocumentsTab'),
        content: <SearchTab key={Documents} kind="documents" {...reportsOf(Documents)} />,
      },
      [Audio]: {
        label: text('capturedAudioTab'),
        content: <SearchTab key={Audio} kind="audio" {...reportsOf(Audio)} />,
      },
      [Emails]: { label: text('capturedEmailsTab'), content: <EmailsTab {...reportsOf(Emails)} /> },
    };
  }, [record]);
  return (
    <Widget
      {...props}
      options={[]}
      renderContent={() => (
        <WidgetTabView
          widgetData={props.widgetData}
          tabMap={tabs}
          onTabChange={(selectedTab, newTabSelected) => record('select-tab', { selectedTab, newTabSelected })}
        />
      )}
    />
  );
}

interface StripProps extends TabProps {
  /**
   * Null means not known yet, and an empty list means that there is nothing to show.
   */
  notes: readonly { id: string }[] | null;
  /**
   * Only the web clips tab passes one.
   */
  performanceMetric?: WidgetMetric;
  /**
   * The picture and the description are ready for use. `button` and `page` are keys of texts, and
   * `article` is a key of `HELP_LINK`; all three are looked up in `CapturedNotes`.
   */
  empty: {
    picture: PictureSource;
    description: string;
    button: TextKey<'Home'>;
    article: keyof typeof HELP_LINK;
    page: TextKey<'Home'>;
  };
}
/** Shows the notes, or what to do to get some. */
function CapturedNotes({ notes, empty, onEmptyStateCta, onOpenNote, performanceMetric }: StripProps) {
  const navigation = useAnyNavigation();
  // For null the left side is undefined, which isn't 0. So the strip is shown while the notes
  // load, and the empty state only for a list known to be empty.
  if (notes?.length !== 0)
    return (
      <HorizontalNoteList
        notes={notes}
        showCreatedDate
        onOpenNote={onOpenNote}
        {...(performanceMetric && { performanceMetric })}
      />
    );
  return (
    <WidgetEmptyState
      imageSrc={empty.picture}
      descText={empty.description}
      ctaText={text(empty.button)}
      onPress={() => {
        onEmptyStateCta();
        navigation.navigate('WebBrowserStack', {
          url: HELP_LINK[empty.article],
          title: text(empty.page),
          headerAction: 'dismiss',
        });
      }}
    />
  );
}

/** The newest notes from three sources. Null until all of them are known. */
function useNotesFrom([first, second, third]: readonly [string, string, string]) {
  // Written out three times because hooks must be called in the same number and order in each
  // render. The tuple type keeps callers to exactly three sources.
  const answers = [
    useSubscription(homeNotesAttributeSourceQuery, { source: first, pageSize: MAX_HOME_CARDS }),
    useSubscription(homeNotesAttributeSourceQuery, { source: second, pageSize: MAX_HOME_CARDS }),
    useSubscription(homeNotesAttributeSourceQuery, { source: third, pageSize: MAX_HOME_CARDS }),
  ];
  // One source that is still loading holds back the others, so notes don't change places as the
  // answers arrive.
  if (answers.some(({ loading }) => loading)) return null;
  // The sort is stable, which keeps the order of the sources for equal times. With 50 and 20 from
  // the first, 40 from the second and 50 from the third, the result is 50 (first), 50 (third), 40,
  // 20. A source without data adds nothing. The merged list isn't cut, so it can be longer than
  // one page.
  return answers.flatMap(({ data }) => data?.list ?? []).toSorted((a, b) => b.created - a.created);
}

function WebclipsTab(props: TabProps) {
  const { emptyWebclipsSrc } = useTheme().emptyStateAssets;
  return (
    <CapturedNotes
      {...props}
      notes={useNotesFrom(clipSources)}
      performanceMetric={MetricName.HomeRecentCapturedAggregatedLoad}
      empty={{
        picture: emptyWebclipsSrc,
        description: text('webclipsEmptyDescText'),
        button: 'webclipsEmptyButtonCtaText',
        article: 'WEBCLIPS',
        page: 'webclipsPageTitle',
      }}
    />
  );
}

function EmailsTab(props: TabProps) {
  const { emptyEmailsSrc } = useTheme().emptyStateAssets;
  const notes = useNotesFrom(mailSources);
  // The address is only needed for the empty state, so it isn't requested while the notes are
  // unknown or if there are some. Until it arrives, the description without an address is shown.
  const { data: address } = useSubscription(
    incomingEmailAddressQuery,
    {},
    { skip: notes === null || notes.length > 0 },
  );
  return (
    <CapturedNotes
      {...props}
      notes={notes}
      empty={{
        picture: emptyEmailsSrc,
        description: address
          ? text('emailsEmptyDescTextEmail', { EMAIL_ADDRESS: mailInAddress(address) })
          : text('emailsEmptyDescText'),
        button: 'emailsEmptyButtonCtaText',
        article: 'EMAILS',
        page: 'emailsPageTitle',
      }}
    />
  );
}

/**
 * What sets the three search tabs apart. `as const` keeps the names as literal types, so that they
 * can serve as keys for the theme's pictures and for the texts.
 */
const searches = {
  images: {
    query: homeSearchExImageNotesQuery,
    picture: 'emptyImagesSrc',
    description: 'imagesEmptyDescText',
    button: 'imagesEmptyButtonCtaText',
    article: 'IMAGES',
    page: 'imagesPageTitle',
  },
  documents: {
    query: homeSearchExDocumentNotesQuery,
    picture: 'emptyDocumentsSrc',
    description: 'docsEmptyDescText',
    button: 'docsEmptyButtonCtaText',
    article: 'DOCUMENTS',
    page: 'docsPageTitle',
  },
  audio: {
    query: homeSearchExAudioNotesQuery,
    picture: 'emptyAudioSrc',
    description: 'audioEmptyDescText',
    button: 'audioEmptyButtonCtaText',
    article: 'AUDIO',
    page: 'audioPageTitle',
  },
} as const;
function SearchTab({ kind, ...props }: TabProps & { kind: keyof typeof searches }) {
  // What remains in `empty` is `button`, `article` and `page`, which `CapturedNotes` takes as they
  // are.
  const { query, picture, description, ...empty } = searches[kind];
  const { emptyStateAssets } = useTheme();
  // The query depends on `kind`, which stays the same for a mounted tab thanks to its key.
  const { data } = useSubscription(query, { maxResults: MAX_HOME_CARDS });
  // Missing data becomes null, so the strip counts as loading. An answer without a first group,
  // such as `[]`, becomes an empty list and brings up the empty state.
  return (
    <CapturedNotes
      {...props}
      notes={data ? (data[0]?.results ?? []) : null}
      empty={{ ...empty, picture: emptyStateAssets[picture], description: text(description) }}
    />
  );
}
