/*
 * Leads one shared thing from a form through saving to its outcome, inside a single sheet whose
 * content follows `stage`. Title, place and tags are held by the dialog itself, so they outlast
 * visits to the selectors and a failed save. Three things run beside the form: the last choice is
 * loaded, the files are checked for size, and an untitled page is asked for its title; a save
 * needs the results of these. Progress is also marked on the stored thing, so a later start knows
 * what was typed, found or drawn before.
 */
import { AudioLines, FileText, Video } from 'lucide-react-native';
import { type ReactNode, useEffect, useState } from 'react';
import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { createLogger } from '../../../core/logger';
import type { SharedThing } from '../../../host/types';
import { isImage, mimeClassification, qdmlToPlainText, ResourceClassification } from '../../../qdml';
import { useOwner } from '../../app/shell/LoggedInContext';
import { LogoImage } from '../../app/shell/Splash';
import {
  gql,
  sanitizeNoteLabel,
  useIsInternetReachable,
  useOneTimeEffect,
  useUserPreferences,
} from '../../data';
import { tellOfRefused } from '../../editor/attachments/refusedFiles';
import { textsOf } from '../../i18n';
import {
  ArrowRightIcon,
  AttachmentIcon,
  BadgeCount,
  barFontScale,
  CachedImage,
  corners,
  fonts,
  GrowingIcons,
  HalcyonText,
  HalcyonTextInput,
  host,
  type IconComponent,
  icon,
  LinkIcon,
  looks,
  NotebookIcon,
  SpaceIcon,
  space,
  TagIcon,
  useBarScale,
  useIsTypeLarge,
  useKeptPress,
  useLatest,
  useTheme,
  useWork,
} from '../../kit';
import { webFileQuery, webPageHeadQuery } from '../clipper/webFiles';
import { keepChoice, lastChoice, placeFor, type Tag } from './choice';
import { recordDialogOpened } from './events';
import { type Outcome, OutcomeView } from './OutcomeView';
import type { Container } from './places';
import { Sheet } from './Sheet';
import { NotebookSelector, TagSelector } from './selectors';
import { contentOf, type SharedContent } from './sharedContent';
import { saveShared } from './takeIn';
import { useFitting } from './useFitting';
import { useUnfitTags } from './useUnfitTags';

const logger = createLogger('share-in');
const text = textsOf('ShareExtension');
const SAVED_MS = 1200;
const LONGEST_FETCH_MS = 6000;
/**
 * With 12 tags the line shows the first 10, but this limits the drawing alone: saving goes through
 * the whole list.
 */
const MOST_BADGES = 10;
const THUMBNAIL = 60;

const notePlaceQuery = gql('query ($id: String!) { Note(id: $id) { parent { label } } }');

/** What is shared most, besides pictures. */
const icons: Partial<Record<ResourceClassification, IconComponent>> = {
  [ResourceClassification.PDF]: icon(FileText),
  [ResourceClassification.Video]: icon(Video),
  [ResourceClassification.Audio]: icon(AudioLines),
};
/**
 * Classes without an entry in `icons` get the attachment icon. That includes images, which come
 * here when their picture may not be drawn or has failed.
 */
const iconOf = (mime: string): IconComponent => icons[mimeClassification(mime)] ?? AttachmentIcon;

/**
 * The form and its two selectors, and then the outcomes that `OutcomeView` draws. `leave` is
 * indexed by this type, so a new stage needs an entry there as well.
 */
type Stage = 'dialog' | 'notebooks' | 'tags' | Exclude<Outcome, 'signedOut'>;

/** As much as there is room for. */
const LONGEST_PREVIEW = 200;

/** By then a picture has done all the harm that it can do. */
const HARMLESS_AFTER_MS = 1000;

interface PreviewProps {
  thing: SharedThing;
  content: SharedContent;
  /**
   * Path of the downloaded icon of a page; undefined until it has arrived, and for things with
   * files, whose page isn't asked.
   */
  icon: string | undefined;
}
function Preview({ thing, content: { url, clip }, icon }: PreviewProps) {
  const { shareExtension } = useTheme();
  const { files, text: words, id, isShown = false } = thing;
  const [isMarked, setMarked] = useState(false);
  const [state, setState] = useState<'drawn' | 'failed'>();
  // The mark has to be stored before the picture is drawn, so `isMarked` is set when the promise
  // resolves and not earlier. If storing fails, or if the thing came with `isShown` already true,
  // `isMarked` stays false and the placeholder is drawn instead.
  useOneTimeEffect(!isShown, () => {
    host()
      .sharedIn.mark(id, { isShown: true })
      .then(
        () => setMarked(true),
        (error) => logger.warn('It is shown without its picture', error),
      );
  });
  // Takes the mark back once the picture has been on the screen for a second. A picture that fails
  // to load never gets here and keeps its mark, and so does one whose preview is unmounted within
  // that second, because the cleanup stops the timer.
  useEffect(() => {
    if (state !== 'drawn') return;
    const unmark = () =>
      host()
        .sharedIn.mark(id, { isShown: false })
        .catch((error) => logger.warn('The next start shows it without its picture', error));
    const timer = setTimeout(unmark, HARMLESS_AFTER_MS);
    return () => clearTimeout(timer);
  }, [state, id]);
  // A stranger may have shared a picture with which the app ends: the next start doesn’t draw it again.
  const picture =
    isMarked && state !== 'failed' ? (files.find(({ mime }) => isImage(mime))?.path ?? icon) : undefined;
  const ground = { backgroundColor: shareExtension.searchBarBackgroundColor };
  // The link icon is a fallback for things without files, and it is drawn for those with a `url`.
  // A thing with neither shows the start of its text in the box.
  const Icon = files[0] ? iconOf(files[0].mime) : LinkIcon;
  // The box grows with the icon inside it: at a scale of 1.5 it is 90 wide instead of 60.
  const size = THUMBNAIL * useBarScale();
  const box = [styles.thumbnail, { width: size, height: size }];
  return (
    <View aria-hidden style={styles.preview}>
      {picture ? (
        <CachedImage
          source={picture}
          defaultSource={<View style={[box, ground]} />}
          onLoad={() => setState('drawn')}
          onError={() => setState('failed')}
          style={box}
        />
      ) : (
        <View style={[box, styles.centre, ground]}>
          {files.length || url !== undefined ? (
            <GrowingIcons most={barFontScale}>
              <Icon size={24} />
            </GrowingIcons>
          ) : (
            <HalcyonText
              look="small"
              numberOfLines={3}
              allowFontScaling={false}
              style={{ padding: space.xs, color: shareExtension.placeHolderColor }}
            >
              {clip?.type === 'html'
                ? qdmlToPlainText(words, LONGEST_PREVIEW)
                : words.slice(0, LONGEST_PREVIEW)}
            </HalcyonText>
          )}
        </View>
      )}
      {files.length > 1 && (
        <BadgeCount
          count={files.length}
          maxFontSizeMultiplier={barFontScale}
          style={[styles.count, { backgroundColor: shareExtension.titleColor }]}
          contentStyle={[styles.number, { color: shareExtension.uploadBackgroundColor }]}
        />
      )}
    </View>
  );
}

/**
 * One row of the form that opens a selector. Its content is clipped at the arrow, so long rows of
 * tags end there instead of wrapping.
 */
function Line({ icon, onPress, children }: { icon: ReactNode; onPress(): void; children: ReactNode }) {
  const { shareExtension } = useTheme();
  // The words need the room more than what is between them.
  const gap = useIsTypeLarge() ? space.sm : space.lg;
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={[styles.line, { gap, borderBottomColor: shareExtension.borderColor }]}
    >
      <GrowingIcons>
        {icon}
        <View style={styles.lineContent}>{children}</View>
        <ArrowRightIcon color={shareExtension.placeHolderColor} />
      </GrowingIcons>
    </Pressable>
  );
}

/** Asks for the title, the place and the tags of what was shared. `onDone` is called once nothing is left to ask. */
export function ShareDialog({ thing, onDone }: { thing: SharedThing; onDone(): void }) {
  const { shareExtension, disabledColor, errorColor } = useTheme();
  const prefs = useUserPreferences();
  // Counts as online unless the network is known to be unreachable, so a state that isn't known
  // yet doesn't hold back the fetch.
  const isOnline = useIsInternetReachable() !== false;
  // There, the address of a page needs the room beside its picture.
  const isLarge = useIsTypeLarge();
  const owner = useOwner();
  const [stage, setStage] = useState<Stage>('dialog');
  // Worked out once, from the thing as it was at mount. Another thing needs a new dialog, which
  // `ShareInProvider` gets by using the id as `key`.
  const [content] = useState(() => contentOf(thing));
  const { pageTitle, typedTitle } = thing;
  // What was typed before wins, even if it is empty, because `??` passes over undefined and null
  // alone. An empty `pageTitle` doesn't count, because of `||`: then the title from `contentOf` is
  // used.
  const [title, setTitle] = useState(typedTitle ?? ((content.isUntitled && pageTitle) || content.title));
  // Undefined means that the page was never asked. An empty string means that it was asked and
  // gave nothing, or that the app ended meanwhile; neither is tried again.
  const isNew = pageTitle === undefined;
  const [isFetching, setIsFetching] = useState(
    Boolean(content.isUntitled && isOnline && isNew && typedTitle === undefined),
  );
  const [container, setContainer] = useState<Container | null>(null);
  const [tags, setTags] = useState<readonly Tag[]>([]);
  // Tags that don't go with the chosen container. They stay in `tags` and are drawn half
  // transparent, but are left out of the saved note, so choosing another container can bring them
  // back.
  const unfitTags = useUnfitTags(container, tags);
  const [place, setPlace] = useState('');
  const [hasChoice, setHasChoice] = useState(false);
  const fitting = useFitting(thing.files);
  // Zero while `fitting` is still undefined, so no warning flashes up during the check. With 5
  // files of which 3 fit, it is 2 and the form says that a part is too large.
  const refusedCount = fitting ? thing.files.length - fitting.length : 0;
  // Nothing would be left to save: no file fits and there is no markup either. With markup, the
  // note can still be made without its files.
  const isAllTooLarge = refusedCount > 0 && !fitting?.length && !content.markup;
  // An empty `fitting` counts as ready, since the check is over; undefined doesn't. Without
  // `hasChoice`, a quick save would go out with no container and no tags.
  const isReady = hasChoice && !isFetching && fitting !== undefined;
  useOneTimeEffect(hasChoice, recordDialogOpened);
  useEffect(() => {
    void lastChoice(prefs).then((last) => {
      setContainer(last.container);
      setTags(last.tags);
      setHasChoice(true);
    });
  }, [prefs]);
  const [pageIcon, setPageIcon] = useState<string>();
  // Typing or an answer sets `isFetching` to false, and the cleanup then stops this timer. If it
  // does run out, the title that was set at the start appears, and saving no longer waits for the
  // page.
  useEffect(() => {
    if (!isFetching) return;
    // Then it goes by the name of its site.
    const timer = setTimeout(setIsFetching, LONGEST_FETCH_MS, false);
    return () => clearTimeout(timer);
  }, [isFetching]);
  // Reads `isFetching` as it is when the answer comes, not as it was when the page was asked. A
  // title that arrives after the user has typed, or after the time limit, therefore changes
  // nothing. An empty one just ends the waiting.
  const takeTitle = useLatest((found: string) => {
    if (isFetching && found) setTitle(found);
    setIsFetching(false);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is asked for once
  useEffect(() => {
    const { url } = content;
    // Things with files show those and need no page icon. `isNew` keeps a page that was already
    // asked from being loaded again.
    if (!url || !isOnline || !isNew || thing.files.length) return;
    const look = async () => {
      const { sharedIn } = host();
      // A stranger may have shared a page or a picture with which the app ends: the next start doesn’t ask again.
      await sharedIn.mark(thing.id, { pageTitle: '' });
      const head = await webPageHeadQuery.execute({ address: url });
      const found = sanitizeNoteLabel(head.title, '');
      // The field gets the title before it is stored, so a slow or failing write doesn't hold it
      // up. Once stored, a later start takes it from `pageTitle` without a request.
      takeTitle.current(found);
      await sharedIn.mark(thing.id, { pageTitle: found });
      // Many sites have none.
      const file = head.icon && (await webFileQuery.execute({ address: head.icon }).catch(() => null));
      if (file) setPageIcon(file.path);
    };
    // Also catches a failed mark after the title was taken. The empty string is harmless then,
    // because `takeTitle` sets no empty title. After a failed request, the empty mark from the
    // first step remains.
    look().catch((error) => {
      logger.info('The page’s title is not to be had', error);
      takeTitle.current('');
    });
  }, []);
  useEffect(() => {
    // Of the outcomes, just `saved` closes by itself; `later` and `failed` stay until they are
    // tapped. A tap during the wait unmounts the dialog and so clears the timer. Otherwise
    // `onDone` would run twice, and `ShareInProvider` would drop the next thing from its list
    // unasked.
    if (stage !== 'saved') return;
    const timer = setTimeout(onDone, SAVED_MS);
    return () => clearTimeout(timer);
  }, [stage, onDone]);

  const [saveOnce] = useWork(async () => {
    // Comes before the first `await`, so the form is gone while the work runs and can't be edited
    // or sent again.
    setStage('saving');
    try {
      const label = sanitizeNoteLabel(title, text('defaultSharedNoteTitle'));
      const choice = {
        title: label,
        container: container?.id,
        isSpace: container?.isWorkspace,
        tags: tags.map(({ id }) => id).filter((id) => !unfitTags.has(id)),
      };
      // The files that are too large are taken out here. `isReady` has already waited for
      // `fitting`, so the fallback to all files isn't expected to be used.
      const result = await saveShared({ ...thing, files: fitting ?? thing.files }, choice, owner);
      // Reached after a successful save alone, so a failed one doesn't change what the next dialog
      // starts with. It gets the full list of tags, including those left out of this note.
      keepChoice(prefs, container, tags);
      // The notebook may have gone meanwhile, and the note into another one. That of a page is made later.
      const parent = result?.note
        ? await notePlaceQuery.execute({ id: result.note }).catch(() => null)
        : null;
      // The label of the note's real parent comes first, then that of the place for the chosen
      // container, then nothing. `OutcomeView` shows it for `saved` only.
      setPlace(parent ?? (await placeFor(container))?.label ?? '');
      setStage(isOnline ? 'saved' : 'later');
      // Some files can be refused although the note was made, so this is told in addition to the
      // outcome. `limit` decides between the two messages.
      if (result?.refused.length)
        tellOfRefused(result.refused, result.limit ? 'filesRefusedFull' : 'filesRefused');
    } catch (error) {
      logger.error('What was shared could not be saved', error);
      // The thing isn't removed and the state of the form is kept, so a tap leads back to the same
      // title, place and tags for another try.
      setStage('failed');
    }
  });
  // The button isn't disabled while `isReady` is false: the press goes through `useKeptPress`, and
  // `isSaveDue` greys the button meanwhile. Only `isAllTooLarge` really disables it.
  const [save, isSaveDue] = useKeptPress(isReady, saveOnce);
  // Doesn't wait for the removal, so the dialog closes at once. If removing fails, the thing is
  // still stored and can come up again at a later look.
  const cancel = () => {
    host()
      .sharedIn.remove(thing.id)
      .catch((error) => logger.error('It will be asked for again', error));
    onDone();
  };
  const back = () => setStage('dialog');
  // What closing the sheet means at each stage; a tap on an outcome does the same. From a selector
  // or a failure it leads back to the form, and from the form it discards the thing.
  const leave = {
    dialog: cancel,
    notebooks: back,
    tags: back,
    // A save that has begun can't be left, since its outcome still has to be shown.
    saving() {},
    saved: onDone,
    later: onDone,
    failed: back,
  }[stage];
  const PlaceIcon = container?.isWorkspace ? SpaceIcon : NotebookIcon;

  // Called as a function and not used as a component. A component defined in here would be a new
  // type at each render, so React would mount the form anew and the title field would lose its
  // focus while typing.
  const drawn = () => {
    if (stage === 'notebooks')
      return (
        <NotebookSelector
          selected={container}
          onBack={back}
          onSelect={(next) => {
            setContainer(next);
            back();
          }}
        />
      );
    // Each change of the tags takes effect at once, so going back has nothing to confirm or undo.
    if (stage === 'tags')
      return <TagSelector selected={tags} unfit={unfitTags} onChange={setTags} onBack={back} />;
    if (stage !== 'dialog') return <OutcomeView outcome={stage} place={place} onPress={leave} />;
    return (
      <>
        <View style={[styles.header, { borderBottomColor: shareExtension.borderColor }]}>
          <Pressable
            role="button"
            accessibilityLabel={text('mainDialogCancelAccessibility')}
            onPress={cancel}
            style={styles.button}
          >
            <HalcyonText
              look="name"
              maxFontSizeMultiplier={barFontScale}
              style={{ color: shareExtension.buttonColor }}
            >
              {text('mainDialogCancel')}
            </HalcyonText>
          </Pressable>
          <LogoImage size={40} />
          <Pressable
            role="button"
            accessibilityLabel={text('mainDialogSaveAccessibility')}
            disabled={isAllTooLarge}
            aria-disabled={isSaveDue || isAllTooLarge}
            onPress={save}
            style={styles.button}
          >
            <HalcyonText
              look="name"
              maxFontSizeMultiplier={barFontScale}
              style={[
                fonts.main.semiBold,
                { color: isSaveDue || isAllTooLarge ? disabledColor : shareExtension.buttonColor },
              ]}
            >
              {text('mainDialogSave')}
            </HalcyonText>
          </Pressable>
        </View>
        <ScrollView keyboardShouldPersistTaps="handled" style={styles.rest}>
          <View
            style={[
              styles.what,
              !isLarge && { flexDirection: 'row' },
              { borderBottomColor: shareExtension.borderColor },
            ]}
          >
            <Preview thing={thing} content={content} icon={pageIcon} />
            <HalcyonTextInput
              multiline
              numberOfLines={2}
              disableFullscreenUI
              accessibilityLabel={text('titlePlaceholder')}
              placeholder={text(isFetching ? 'fetchingTitle' : 'titlePlaceholder')}
              value={isFetching ? '' : title}
              onChangeText={(typed) => {
                setTitle(typed);
                // Typing ends the wait for the page's title, which also lets a save go ahead. The
                // field was shown empty until then, so the typed text replaces the title beneath
                // it and isn't appended to it.
                setIsFetching(false);
                // Stored at each change, so that `typedTitle` brings the text back if the app ends
                // before the save.
                host()
                  .sharedIn.mark(thing.id, { typedTitle: typed })
                  .catch((error) => logger.warn('The title is lost with the app', error));
              }}
              style={[
                looks.name,
                fonts.main.semiBold,
                styles.input,
                !isLarge && { flex: 1 },
                { color: shareExtension.titleColor },
              ]}
            />
          </View>
          {refusedCount > 0 && (
            <HalcyonText role="status" look="detail" style={[styles.refused, { color: errorColor }]}>
              {fitting?.length
                ? text('partTooLarge', { COUNT: fitting.length, ALL: thing.files.length })
                : text('tooLarge', { COUNT: refusedCount })}
            </HalcyonText>
          )}
          <Line icon={<PlaceIcon size={24} />} onPress={() => setStage('notebooks')}>
            <HalcyonText look="name" numberOfLines={2} style={{ color: shareExtension.notebookNameColor }}>
              {container?.label ?? ''}
            </HalcyonText>
          </Line>
          <Line icon={<TagIcon size={24} />} onPress={() => setStage('tags')}>
            {tags.length === 0 && (
              <HalcyonText look="name" style={{ color: shareExtension.addTagTextColor }}>
                {text('tagSelectorTitle')}
              </HalcyonText>
            )}
            {tags.slice(0, MOST_BADGES).map(({ id, label }) => (
              <View
                key={id}
                style={[
                  styles.badge,
                  { backgroundColor: shareExtension.tagBackroundBadge },
                  unfitTags.has(id) && styles.unfit,
                ]}
              >
                <HalcyonText numberOfLines={1}>{label}</HalcyonText>
              </View>
            ))}
          </Line>
        </ScrollView>
      </>
    );
  };
  // The sheet stays mounted while its content changes. Only the list of notebooks makes it higher.
  return (
    <Sheet title={text('mainDialogTitle')} isHigh={stage === 'notebooks'} onClose={leave}>
      {drawn()}
    </Sheet>
  );
}

/**
 * A `badge` doesn't shrink, and `lineContent` hides what runs over, so surplus tags are cut off at
 * the edge instead of all being squeezed. The `minWidth` of 0 lets the title field become narrower
 * than its text beside the picture.
 */
const styles = StyleSheet.create({
  rest: { flex: 1 },
  unfit: { opacity: 0.5 },
  centre: { alignItems: 'center', justifyContent: 'center' },
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    minHeight: 56,
    borderBottomWidth: 1,
  },
  button: { minHeight: 48, justifyContent: 'center', paddingHorizontal: space.lg },
  what: { gap: space.lg, padding: space.lg, borderBottomWidth: 1 },
  input: { minWidth: 0, minHeight: 60 },
  refused: { marginHorizontal: space.lg, marginVertical: space.md },
  /** Above the name, it is no wider than the picture, at whose corner the count stands. */
  preview: { alignSelf: 'flex-start' },
  thumbnail: { overflow: 'hidden', borderRadius: corners.thumbnail },
  count: { position: 'absolute', end: -8, bottom: -8 },
  number: { ...looks.small, ...fonts.main.semiBold },
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 50,
    paddingVertical: space.xs,
    paddingHorizontal: space.lg,
    borderBottomWidth: 1,
  },
  lineContent: { flex: 1, flexDirection: 'row', gap: space.sm, overflow: 'hidden' },
  badge: {
    flexShrink: 0,
    maxWidth: 150,
    paddingHorizontal: space.md,
    paddingVertical: space.xs,
    borderRadius: corners.round,
  },
});
