import { type ComponentType, useMemo } from 'react';
import { formatDateNumeric } from '../../data/dateTexts';
import { NoteEventFirstNoteCreationModalTypes as events } from '../../data/events/texts';
import { textsOf } from '../../i18n';
import { BlankNoteIcon, type IconComponent, IdeaIcon, NotebookIcon, PeopleIcon, TasksIcon } from '../../kit';
import {
  IdeaMicrotemplate,
  LectureMicrotemplate,
  MeetingMicrotemplate,
  ToDoV2Microtemplate,
  wrapInNote,
} from './bodies';
import { BlankPreview, IdeaPreview, MeetingPreview, ToDoPreview } from './previews';

const text = textsOf('Microtemplates');

export const MicrotemplateToolbarItemType = {
  ToDo: 'ToDo',
  Idea: 'Idea',
  Meeting: 'Meeting',
  Lecture: 'Lecture',
  Blank: 'Blank',
} as const;
type ItemType = (typeof MicrotemplateToolbarItemType)[keyof typeof MicrotemplateToolbarItemType];

/** A kind of note to begin with. */
export interface MicrotemplateItem {
  key: ItemType;
  title: string;
  icon: IconComponent;
  /** What the new note is made of. */
  template: { title: string; content(): string };
  /** These are for the choice of a first note, which the lecture isn't part of. */
  description?: string;
  callToAction?: string;
  /** A finished note of this kind. */
  Preview?: ComponentType;
  trackingLabel?: string;
  /** The one that is chosen. */
  focused?: boolean;
}

function createItems() {
  const DATE = formatDateNumeric(Date.now());
  const toDo: MicrotemplateItem = {
    key: 'ToDo',
    title: text('todoNote'),
    description: text('todoNoteDescription'),
    callToAction: text('todoNoteCallToAction'),
    icon: TasksIcon,
    template: { title: text('todoNoteTitle'), content: ToDoV2Microtemplate },
    Preview: ToDoPreview,
    trackingLabel: events.Todo,
  };
  const idea: MicrotemplateItem = {
    key: 'Idea',
    title: text('ideaNote'),
    description: text('ideaNoteDescription'),
    callToAction: text('ideaNoteCallToAction'),
    icon: IdeaIcon,
    template: { title: text('ideaNoteTitle'), content: IdeaMicrotemplate },
    Preview: IdeaPreview,
    trackingLabel: events.Idea,
  };
  const meeting: MicrotemplateItem = {
    key: 'Meeting',
    title: text('meetingNoteList'),
    description: text('meetingNoteDescription'),
    callToAction: text('meetingNoteNoteCallToAction'),
    icon: PeopleIcon,
    template: { title: text('meetingNoteListTitle', { DATE }), content: MeetingMicrotemplate },
    Preview: MeetingPreview,
    trackingLabel: events.Meeting,
  };
  const lecture: MicrotemplateItem = {
    key: 'Lecture',
    title: text('lectureNotes'),
    icon: NotebookIcon,
    template: { title: text('lectureNotesTitle', { DATE }), content: LectureMicrotemplate },
  };
  const blank: MicrotemplateItem = {
    key: 'Blank',
    title: text('blankNote'),
    description: text('blankNoteDescription'),
    callToAction: text('blankNoteCallToAction'),
    icon: BlankNoteIcon,
    template: { title: '', content: () => wrapInNote('') },
    Preview: BlankPreview,
    trackingLabel: events.Blank,
  };
  return {
    toDo,
    idea,
    meeting,
    lecture,
    toolbarItems: () => [toDo, idea, meeting, lecture],
    /** In random order, so that none is always seen first. The empty page stays last. */
    modalItems: () => [...[toDo, idea, meeting].sort(() => (Math.random() < 0.5 ? -1 : 1)), blank],
  };
}
let items: ReturnType<typeof createItems> | undefined;
/** Created when first needed. Their texts, and the date in their titles, don't change after that. */
export const getMicrotemplateItems = () => (items ??= createItems());

/** Keeps its order as long as the screen is shown. */
export function useMicrotemplateItems({
  isOnToolbar,
}: {
  isOnToolbar: boolean;
}): readonly MicrotemplateItem[] {
  return useMemo(() => getMicrotemplateItems()[isOnToolbar ? 'toolbarItems' : 'modalItems'](), [isOnToolbar]);
}
