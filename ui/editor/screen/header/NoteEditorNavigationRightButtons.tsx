/*
 * Draws the share, tag and overflow buttons that act on one note. Three live queries deliver the
 * note, the user's rights and the number of tags, and nothing is drawn until the first two have
 * answered. Every press clears the selection first, then opens sharing or tagging, or prepares and
 * shows the list of options. A hook below runs beside this: it watches the same rights and the
 * edit mode, and after a short delay shows a hint at the share button. The tooltip and orblet
 * anchors give hints and the onboarding flow a place to attach to.
 */
import { useContext, useEffect } from 'react';
import { MILLIS_IN_ONE_DAY } from '../../../../core/time';
import { AppConfigContext } from '../../../app/shell/AppConfig';
import { OnboardingContext } from '../../../app/shell/later';
import { SplitViewBarContext } from '../../../app/split/SplitViewBar';
import { next } from '../../../base/onboardingFlow';
import { useEmailACopyTooltipPreference } from '../../../data';
import { useSubscription } from '../../../data/client';
import { noteOptionsQuery, notePermissionQuery, noteTagsCountQuery } from '../../../data/documents';
import { I18NTable, textsOf, translate } from '../../../i18n';
import {
  closeToBar,
  HeaderImageButton,
  NoteEditorEmailACopyTooltip,
  OrbletAnchor,
  OrbletLocation,
  OverflowButton,
  ShareIcon,
  TagIcon,
  TooltipAnchor,
  TooltipContext,
  TooltipLocation,
  TooltipPosition,
} from '../../../kit';
import {
  OptionsForNoteKey,
  OriginOverflowType,
  useShowOptionsForNote,
} from '../../../notes/options/useShowOptionsForNote';

const text = textsOf('NoteEditor');
/**
 * Counted from the moment when all conditions hold. If one of them fails within these 300 ms, the
 * timer is cleared and the hint doesn't appear at all.
 */
const TOOLTIP_DELAY_MS = 300;

interface Props {
  id: string;
  isTitlePassed: boolean;
  onFindAndReplaceTap(): void;
  onPrintNote(): void;
  onSaveAsTemplate(): void;
  onShowNoteInfo(): void;
  /** The user has invited people, or taken a link to the note. */
  onGivenAway(): void;
  /** Removes the selection, which would otherwise stay visible below the opened menu. */
  forceCleanupSelection(): void;
  /** Resolves when the options can be shown. */
  prepareOptions(): Promise<void>;
  /**
   * The first is a function that is asked again whenever the options open, the second a plain
   * value from the last render.
   */
  buttonsProps: { isSaveAsTemplateDisabled(): Promise<boolean>; isDuplicateNoteButtonDisabled: boolean };
}
/** What can be done with the note as a whole. */
export function NoteEditorNavigationRightButtons({
  id,
  isTitlePassed,
  onFindAndReplaceTap,
  onPrintNote,
  onSaveAsTemplate,
  onShowNoteInfo,
  onGivenAway,
  forceCleanupSelection,
  prepareOptions,
  buttonsProps,
}: Props) {
  const { data: note } = useSubscription(noteOptionsQuery, { id });
  const { data: rights } = useSubscription(notePermissionQuery, { id });
  // Undefined until the query has answered. The tag button treats that like 0 and isn't
  // highlighted, so a slow count doesn't hold back the buttons.
  const { data: tagsCount } = useSubscription(noteTagsCountQuery, { id });
  const inTrash = note?.inTrash ?? false;
  // Called while the note and the rights may still be undefined, because React needs the same
  // hooks in the same order at every render.
  const { showOptionsForNoteWithID, onShareButtonPressed, onAddToTagButtonPressed } = useShowOptionsForNote(
    id,
    note?.label,
    note?.Attributes.Reminder,
    inTrash,
    rights,
    OriginOverflowType.NoteEditor,
    onGivenAway,
  );
  // Hide it while the user writes or speaks, since it would cover the title and what they need.
  const { isInEditMode } = useContext(SplitViewBarContext);
  // The comparison with true also covers rights that haven't arrived yet, so no hint is planned
  // before they are known.
  useEmailACopyTooltip(rights?.canShare === true && !inTrash && !isInEditMode && isTitlePassed);
  // Has to stay below the hooks. Returning before one of them would change their number between
  // two renders, which React answers with an error.
  if (!rights || !note) return null;

  // Makes a press handler that clears the selection before it opens anything.
  const after = (open: () => void) => () => {
    forceCleanupSelection();
    open();
  };
  // The menu opens only after two waits: prepareOptions, and then the question whether saving as a
  // template is disabled, which is awaited while the argument is being built. That answer is
  // written after the spread of buttonsProps, so the boolean replaces the function of the same
  // name; the other way round, the function would win and count as true.
  const showOptions = async () => {
    forceCleanupSelection();
    await prepareOptions();
    showOptionsForNoteWithID({
      onPressOverride: {
        [OptionsForNoteKey.FindAndReplace]: onFindAndReplaceTap,
        [OptionsForNoteKey.PrintNote]: onPrintNote,
        [OptionsForNoteKey.SaveAsTemplate]: onSaveAsTemplate,
        [OptionsForNoteKey.NoteInfo]: onShowNoteInfo,
      },
      onDismissAfterPressAdditional: {
        [OptionsForNoteKey.CopyInternalLink]: onGivenAway,
        [OptionsForNoteKey.AddToHomeScreen]: onGivenAway,
      },
      buttonsProps: {
        ...buttonsProps,
        isSaveAsTemplateDisabled: await buttonsProps.isSaveAsTemplateDisabled(),
      },
    });
  };
  // Starts the options and moves the onboarding flow on at once, without waiting until the menu is
  // open.
  const goOnAfterOptions = () => {
    void showOptions();
    next();
  };
  // Without the matching right or in the trash, share and tag are disabled but keep their place,
  // while the overflow button can still be pressed. A shareCount of 1 doesn't highlight the share
  // button, 2 does.
  return (
    <>
      <TooltipAnchor
        tooltipLocation={TooltipLocation.NoteEditorEmailACopy}
        position={TooltipPosition.BottomRight}
        offsets={closeToBar}
        style={{ flex: 0, flexBasis: 'auto' }}
      >
        <HeaderImageButton
          image={ShareIcon}
          accessibilityLabel={text('noteEditorShareNote')}
          disabled={!rights.canShare || inTrash}
          highlighted={note.shareCount > 1}
          onPress={after(onShareButtonPressed)}
        />
      </TooltipAnchor>
      <TooltipAnchor
        tooltipLocation={TooltipLocation.NoteCreateTag}
        position={TooltipPosition.BottomRight}
        style={{ flex: 0, flexBasis: 'auto' }}
      >
        <OrbletAnchor orbletLocation={OrbletLocation.NoteCreateTag} onPressOutside={next}>
          <HeaderImageButton
            image={TagIcon}
            accessibilityLabel={translate(I18NTable.Tags, 'tagAddToNote')}
            disabled={!rights.canTag || inTrash}
            highlighted={Boolean(tagsCount)}
            onPress={after(onAddToTagButtonPressed)}
          />
        </OrbletAnchor>
      </TooltipAnchor>
      <OrbletAnchor
        orbletLocation={OrbletLocation.NoteCreateOverflowMenu}
        outsidePressOnly
        onPressOutside={goOnAfterOptions}
      >
        <OverflowButton
          accessibilityLabel={translate(I18NTable.MainNavigation, 'noteOptionsAccessibilityLabel')}
          onPress={() => void showOptions()}
        />
      </OrbletAnchor>
    </>
  );
}

/** Shows a hint that notes can be sent by e-mail, until the button was pressed once. */
function useEmailACopyTooltip(isPossible: boolean): void {
  const { showTooltip, hideTooltip } = useContext(TooltipContext);
  const { testEnvironment } = useContext(AppConfigContext);
  // Compared with the clock during a render: an account made 23 hours ago counts as new, one made
  // 24 hours ago doesn't. The end of that day causes no render by itself, so it takes effect at
  // the next one.
  const { userCreatedTime } = useContext(OnboardingContext);
  const [isWanted] = useEmailACopyTooltipPreference();
  // The hint would cover the first words that a new user writes. A time of 0 isn't known yet.
  const isNewUser = !userCreatedTime || Date.now() < userCreatedTime + MILLIS_IN_ONE_DAY;
  // Any change of a dependency runs the cleanup before the effect starts again. If the user begins
  // to edit after 100 ms, the timer is cleared; after 1000 ms, the hint that is already there is
  // hidden.
  useEffect(() => {
    // Leaves without a cleanup, so hideTooltip isn't called for a hint that this run never
    // planned.
    if (!isPossible || !isWanted || isNewUser || testEnvironment) return;
    const timer = setTimeout(
      () => showTooltip(TooltipLocation.NoteEditorEmailACopy, NoteEditorEmailACopyTooltip),
      TOOLTIP_DELAY_MS,
    );
    // Does both because it can't tell whether the timer has fired. Clearing one that has fired
    // does nothing.
    return () => {
      clearTimeout(timer);
      hideTooltip(TooltipLocation.NoteEditorEmailACopy);
    };
  }, [isPossible, isWanted, isNewUser, testEnvironment, showTooltip, hideTooltip]);
}
