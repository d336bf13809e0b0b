/*
 * Builds the list of things that can be done with one note and opens it as an action sheet. The
 * hook collects navigation, split view state and the pinned note while rendering;
 * showOptionsForNoteWithID has sectionsFor turn them into rows and navigates to the sheet with the
 * result. Inside, row pairs an option with the caller's override or its own action and drops it if
 * there is neither, and sectionOf joins the groups into one section. A note in the trash gets a
 * short sheet of its own, any other note gets three groups.
 */
import { createElement, useContext } from 'react';
import { createLogger } from '../../../core/logger';
import type { NoteEditorParams } from '../../app/shell/AppNavigation';
import { useIsNoteEditorShowingInDetail, useShowNoteEditor } from '../../app/shell/accessors';
import { SplitViewContext } from '../../app/split/SplitView';
import { featuresEnabled, type NotePermissions, ShareItemType, useEffectSafeNavMethods } from '../../data';
import { listedNameQuery } from '../../data/noteNames';
import { I18NTable, textsOf, translate } from '../../i18n';
import {
  type ActionSheetOption,
  type ActionSheetSection,
  DuplicateIcon,
  host,
  InfoIcon,
  LinkIcon,
  MoveIcon,
  PhoneIcon,
  type PictureLike,
  PinIcon,
  PrintIcon,
  RestoreIcon,
  SearchIcon,
  ShareIcon,
  TagIcon,
  TemplateIcon,
  TrashIcon,
  UnpinIcon,
} from '../../kit';
import { type NoteReminder, paramsOfReminder } from '../reminders/paramsOfReminder';
import { drawnRow } from './drawnRow';
import { duplicateNote } from './duplicateNote';
import { addToHomeScreen, copyInternalLink } from './noteLink';
import { pinToHome, unpinFromHome, useCurrentPinnedNote } from './pinning';
import { ReminderImageWithTooltip } from './ReminderImageWithTooltip';
import { RestoreNoteActionSheetRow } from './RestoreNoteActionSheetRow';
import { deleteNoteForever, moveNoteToTrash } from './removal';
import { ToggleShortcutActionSheetRow } from './ToggleShortcutActionSheetRow';

const logger = createLogger('ui');
const text = textsOf('NoteEditor');

/** Where the options were opened. */
export const OriginOverflowType = { NoteEditor: 0, NoteList: 1 } as const;
export type OriginOverflowType = (typeof OriginOverflowType)[keyof typeof OriginOverflowType];

/** Names an option, for callers that have an action of their own for it. */
export const OptionsForNoteKey = {
  ShareNote: 'shareNote',
  FindAndReplace: 'findAndReplace',
  AddTag: 'addTag',
  AddReminder: 'addReminder',
  Shortcuts: 'shortcuts',
  CopyInternalLink: 'copyInternalLink',
  AddToHomeScreen: 'addToHomeScreen',
  MoveNote: 'moveNote',
  DuplicateNote: 'duplicateNote',
  DeleteNote: 'deleteNote',
  PinNote: 'pinNote',
  UnpinNote: 'unpinNote',
  PrintNote: 'printNote',
  SaveAsTemplate: 'saveAsTemplate',
  NoteInfo: 'noteInfo',
} as const;
export type OptionsForNoteKey = (typeof OptionsForNoteKey)[keyof typeof OptionsForNoteKey];

type Actions = Partial<Record<OptionsForNoteKey, () => void>>;
export interface OptionsOfOneShowing {
  /** Run in place of an option's own action. */
  onPressOverride?: Actions;
  /** Run after it. */
  onDismissAfterPressAdditional?: Actions;
  /**
   * These disable their options but leave the rows on the sheet. Duplicating is also disabled when
   * the note's policy denies it.
   */
  buttonsProps?: { isSaveAsTemplateDisabled?: boolean; isDuplicateNoteButtonDisabled?: boolean };
}

/**
 * What a row shows, before its action is settled. The key is also what overrides and additional
 * callbacks are looked up by.
 */
interface RowDetails {
  key: string;
  title: string;
  image: PictureLike;
  isDisabled?: boolean;
  isDestructive?: boolean;
}

/** What can be done with a note, for the editor that shows it or the list that it is in. */
export function useShowOptionsForNote(
  noteId: string | undefined,
  title: string | undefined,
  reminder: NoteReminder | null | undefined,
  inTrash: boolean,
  commandPolicy: NotePermissions | undefined,
  origin: OriginOverflowType,
  onAfterSuccessfulShare?: () => void,
) {
  const navigation = useEffectSafeNavMethods();
  const isNoteEditorShowingInDetail = useIsNoteEditorShowingInDetail();
  const showNoteEditor = useShowNoteEditor();
  const { isSplitMounted } = useContext(SplitViewContext);
  const currentPinnedNote = useCurrentPinnedNote();
  const isInEditor = origin === OriginOverflowType.NoteEditor;
  // False only for the editor on iOS; a list there still offers printing. The row is then left out
  // before row() is called, so an override for printNote can't bring it back.
  const canPrint = !isInEditor || host().os !== 'ios';
  // The loose comparison treats a missing reminder and a null or undefined order alike as no
  // reminder, while an order of 0 still counts as one.
  const hasReminder = reminder?.reminderOrder != null;

  /** If the editor fills the screen, closes it together with its note. */
  const leaveEditor = () => {
    if (isInEditor && !isNoteEditorShowingInDetail()) navigation.pop();
  };
  const onShareButtonPressed = () =>
    navigation.push('ShareStack', {
      isBackButtonVisible: true,
      id: noteId,
      label: title,
      shareItemType: ShareItemType.Note,
      onAfterSuccessfulShare,
    });
  const onAddToTagButtonPressed = () =>
    navigation.push('TagSelectionStack', { isBackButtonVisible: true, noteID: noteId });
  const duplicate = async (id: string) => {
    // The copy takes its title and reminder time from the hook's arguments, as they were at the
    // last render. If no id comes back, the route keeps the note it has.
    const copy = await duplicateNote(id, { title, reminderTime: reminder?.reminderTime });
    // Where a note is shown, shows the copy instead.
    if (copy && (isInEditor || isSplitMounted))
      navigation.setParams({ noteID: copy, newNoteParams: undefined });
  };
  const moveToTrash = async (id: string) => {
    // A falsy result keeps the editor open, so the screen closes only after the note has really
    // been moved.
    if (await moveNoteToTrash(id)) leaveEditor();
  };
  const deleteForever = (id: string) => {
    // Ask now: once the place beside the list is empty, its editor would count as one that fills the screen.
    const isBesideList = isNoteEditorShowingInDetail();
    deleteNoteForever(id, {
      onDeleted: () => navigation.setParams({ noteID: undefined }),
      onEnd: () => {
        // leaveEditor asks about the detail place once more and also checks the origin. The screen
        // is therefore popped only if the editor was not beside the list before the delete, is not
        // there now, and the options came from the editor.
        if (!isBesideList) leaveEditor();
      },
    });
  };

  // Runs anew for each showing, with an id that the caller has already checked. The order of the
  // rows here is their order on the sheet.
  const sectionsFor = (id: string, showing: OptionsOfOneShowing): ActionSheetSection[] => {
    const { onPressOverride = {}, onDismissAfterPressAdditional = {}, buttonsProps = {} } = showing;
    /** Empty if there is no action for the option yet. */
    const row = (
      details: RowDetails,
      ownAction: (() => unknown) | false | undefined,
    ): ActionSheetOption[] => {
      const key = details.key as OptionsForNoteKey;
      // An override also makes an option appear that has no action of its own. In the editor
      // openAnd gives false, so finding, printing and saving as a template are offered there only
      // if the caller passes actions for them.
      const action = onPressOverride[key] ?? ownAction;
      if (!action) return [];
      const onDismissAfterPress = () => {
        // The additional callback follows as soon as the action returns, not when the work it
        // started is done: after a press on duplicate, the copy is still being made at that point.
        // If the action throws, the callback is not reached.
        action();
        onDismissAfterPressAdditional[key]?.();
      };
      return [{ ...details, onDismissAfterPress }];
    };
    /** For actions that only an open note can carry out. The editor passes its own, and a list opens the note first. */
    const openAnd = (thenDo: NoteEditorParams['thenDo']) =>
      !isInEditor && (() => showNoteEditor(id, { thenDo }));
    // Only an explicit false counts as lacking. While the policy is undefined, or silent about a
    // right, the option stays enabled.
    const lacks = (right: keyof NotePermissions) => commandPolicy?.[right] === false;

    // Built before the trash is checked because both kinds of sheet contain it.
    const findAndReplace = row(
      { key: OptionsForNoteKey.FindAndReplace, title: text('noteEditorFindAndReplace'), image: SearchIcon },
      openAnd('findAndReplace'),
    );
    // Returns early, so of all overrides only the one for findAndReplace has an effect in the
    // trash. Deleting forever is stricter than the options that use lacks: it stays disabled until
    // a policy is there and grants canExpunge.
    if (inTrash)
      return sectionOf([
        [
          ...findAndReplace,
          drawnRow('restore', RestoreNoteActionSheetRow, {
            navigation,
            title: text('noteEditorRestoreNote'),
            image: RestoreIcon,
            isDisabled: lacks('canRestoreFromTrash'),
            noteID: id,
            isSplitMounted,
          }),
          {
            key: 'delete',
            title: text('noteEditorDeleteForever'),
            image: TrashIcon,
            isDestructive: true,
            isDisabled: !commandPolicy?.canExpunge,
            // This row is not made by row(), so neither overrides nor additional callbacks reach
            // it.
            onDismissAfterPress: () => deleteForever(id),
          },
        ],
      ]);

    // Pinning and unpinning have different keys, so this also decides which override applies. If
    // another note is pinned, this is false and that note is handed to pinToHome.
    const isPinned = currentPinnedNote?.id === id;
    // The first group. The shortcut row comes from drawnRow and, unlike its neighbours, gets no
    // override or additional callback.
    const daily = [
      ...row(
        {
          key: OptionsForNoteKey.ShareNote,
          title: text('noteEditorShareNote'),
          image: ShareIcon,
          isDisabled: lacks('canShare'),
        },
        onShareButtonPressed,
      ),
      ...row(
        {
          key: OptionsForNoteKey.AddTag,
          title: translate(I18NTable.Tags, 'tagAddToNote'),
          image: TagIcon,
          isDisabled: lacks('canTag'),
        },
        onAddToTagButtonPressed,
      ),
      ...row(
        {
          key: OptionsForNoteKey.AddReminder,
          title: text(hasReminder ? 'noteEditorEditReminder' : 'noteEditorAddReminder'),
          image: createElement(ReminderImageWithTooltip, { showFilledReminderIcon: hasReminder }),
          isDisabled: lacks('canUpdateMetadata'),
        },
        () => navigation.push('ReminderStack', paramsOfReminder(id, reminder)),
      ),
      drawnRow(OptionsForNoteKey.Shortcuts, ToggleShortcutActionSheetRow, {
        node: { id },
        shortcutLabelQuery: listedNameQuery,
      }),
      ...row(
        {
          key: OptionsForNoteKey.MoveNote,
          title: text('moveNoteTitle'),
          image: MoveIcon,
          isDisabled: lacks('canMove'),
        },
        () => {
          // Worked out at the press. Say the split view is mounted and the route has note A:
          // moving A from the list sends staysClosed false, so the move screen shows the editor
          // again if the note gets a new id. Moving note B sends true, and A is left in place.
          const isOpen = isInEditor || (isSplitMounted && navigation.getParam('noteID') === id);
          navigation.push('MoveNoteStack', { noteID: id, staysClosed: !isOpen });
        },
      ),
      ...row(
        {
          key: OptionsForNoteKey.DuplicateNote,
          title: text('noteEditorDuplicateNote'),
          image: DuplicateIcon,
          isDisabled: buttonsProps.isDuplicateNoteButtonDisabled || lacks('canDuplicate'),
        },
        () => void duplicate(id),
      ),
    ];
    // The second group, whose rows depend most on the surroundings. Pinning needs the home feature
    // and adding to the home screen needs a widget helper; without them the own action is false
    // and row() drops the option unless an override exists.
    const rest = [
      ...row(
        {
          key: OptionsForNoteKey.CopyInternalLink,
          title: text('noteEditorCopyInternalLink'),
          image: LinkIcon,
        },
        () => void copyInternalLink(id),
      ),
      ...row(
        isPinned
          ? {
              key: OptionsForNoteKey.UnpinNote,
              title: translate(I18NTable.Home, 'unpinNote'),
              image: UnpinIcon,
            }
          : { key: OptionsForNoteKey.PinNote, title: text('noteEditorPinToHome'), image: PinIcon },
        featuresEnabled.home &&
          (() => (isPinned ? unpinFromHome(id) : void pinToHome(id, currentPinnedNote))),
      ),
      ...row(
        {
          key: OptionsForNoteKey.AddToHomeScreen,
          title: text('noteEditorAddToHomeScreen'),
          image: PhoneIcon,
        },
        host().widgetHelper !== null && (() => void addToHomeScreen(id, title)),
      ),
      ...findAndReplace,
      ...(canPrint
        ? row(
            { key: OptionsForNoteKey.PrintNote, title: text('noteEditorPrint'), image: PrintIcon },
            openAnd('print'),
          )
        : []),
      ...row(
        {
          key: OptionsForNoteKey.SaveAsTemplate,
          title: text('noteEditorSaveAsTemplate'),
          image: TemplateIcon,
          isDisabled: buttonsProps.isSaveAsTemplateDisabled,
        },
        openAnd('saveAsTemplate'),
      ),
      ...row({ key: OptionsForNoteKey.NoteInfo, title: text('noteEditorNoteInfo'), image: InfoIcon }, () =>
        navigation.push('NoteInfoStack', { noteID: id }),
      ),
    ];
    // A group of its own, so that a divider sets the destructive option apart from the rest.
    const remove = row(
      {
        key: OptionsForNoteKey.DeleteNote,
        title: translate(I18NTable.Actions, 'moveToTrashAccessibilityLabel'),
        image: TrashIcon,
        isDestructive: true,
        isDisabled: lacks('canMoveToTrash'),
      },
      () => void moveToTrash(id),
    );
    return sectionOf([daily, rest, remove]);
  };

  const showOptionsForNoteWithID = (showing: OptionsOfOneShowing = {}): void => {
    // Without a note there is nothing to offer, and the call ends silently.
    if (!noteId) return;
    try {
      // The rows are built inside the try as well, so an error while building them is logged and
      // no sheet opens. The actions run later, on a press, and are not covered by this catch.
      navigation.navigate('ActionSheet', { sections: sectionsFor(noteId, showing) });
    } catch (error) {
      logger.error('Failed to load note: ', error);
    }
  };
  // The share and tag handlers are also handed out for use without the sheet. Called directly they
  // bypass row(), so overrides and the disabled state of their rows play no part.
  return { showOptionsForNoteWithID, onShareButtonPressed, onAddToTagButtonPressed };
}

/** A line parts the groups. */
function sectionOf(groups: readonly (readonly ActionSheetOption[])[]): ActionSheetSection[] {
  // Empty groups must go first, or the last visible group could get a divider with nothing below
  // it. With groups of 6, 0 and 1 rows two remain: the sixth row gets the divider, and the single
  // row after it gets none.
  const filled = groups.filter((group) => group.length > 0);
  const data = filled.flatMap((group, place) =>
    group.map((option, row) =>
      row === group.length - 1 && place < filled.length - 1 ? { ...option, isDivider: true } : option,
    ),
  );
  return [{ key: 'main-options', title: null, data }];
}
