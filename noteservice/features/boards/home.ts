/** A user's home board. It is created and laid out just as devices do it, so that all have the same. */
import { randomUUID } from 'node:crypto';
import { isRecord } from '../../../core/immutable';
import {
  AllTabsValues,
  BoardDeterministicIdGenerator,
  BoardFeatureSchemaManager,
  FormFactor,
  homeBoardID,
  homeWidgetID,
  isScratchPadConflict,
  type Placement,
  planHomeBoard,
  scratchPadBlob,
  WidgetType,
  widgetCustomizeFields,
} from '../../../protocol/boards';
import { ClientVantleTypes } from '../../../protocol/vantle';
import type { Command, CommandCall } from '../../commands/commands';
import { type Entity, type EntityRef, isSame } from '../../commands/entities';
import { badData } from '../../failures';
import { change, freeWeight, needReadable, read, readTexts, subjectOf } from '../calls';
import { own, pin, unpin, unpinNotes, widgetsOf } from './pins';

const { BOARD, WIDGET, WIDGET_CONTENT_CONFLICT } = ClientVantleTypes.EntityType;

/** Null also if it belongs to another user. */
function find(call: CommandCall, param: string, type: number): Entity | null {
  const found = subjectOf(call, param, type);
  // Callers take null as nothing to do and answer with an empty result, not with an error.
  return found && isSame(call.service.entities.audienceOf(found.ref)!, own(call)) ? found : null;
}
/**
 * `ref` and `ownerId` come after the fields, so that fields taken over from a known entity can't
 * change them.
 */
const put = (call: CommandCall, ref: EntityRef, fields: Record<string, unknown>) =>
  call.service.entities.put({ ...fields, ref, ownerId: call.user.id }, own(call));

/**
 * The id of the board follows from the user's, so a repeated command finds the board that is there
 * instead of making a second one. `planHomeBoard` decides what is to be done, and the code after
 * it merely carries that out.
 */
const boardCreateHome: Command = (call) => {
  const { params, user, timestamp, service } = call;
  const board = { id: homeBoardID(user.id), type: BOARD };
  const known = service.entities.get(board);
  const widgets = new Map(widgetsOf(call).map((widget) => [widget.ref.id, widget]));
  const given = read(params, { resetLayout: 'boolean', platform: Object.values(FormFactor) });
  const plan = planHomeBoard(new BoardFeatureSchemaManager({ schema: {} }), {
    ...(given as { resetLayout?: boolean; platform?: FormFactor }),
    userID: user.id,
    timestamp,
    features: readTexts(params, 'features'),
    versions: (read(params, { featureVersions: 'number[]' }).featureVersions ?? []) as number[],
    board: known ?? null,
    widgets,
  });
  // The known fields come first, so those that the plan doesn't mention are kept.
  if (plan.board) put(call, board, { ...known, ...plan.board });
  for (const [id, { widget }] of plan.created)
    put(call, { id, type: WIDGET }, { ...widget, parentEntity: board });
  // The plan can only update widgets that it was given, so the lookup finds each of them.
  for (const [id, fields] of plan.updated) change(call, widgets.get(id)!, fields);
  return { result: { result: board.id } };
};

// ---------------------------------------------------------------------------------------------- pictures

const setPicture =
  (field: 'headerBG' | 'headerBGPreviousUpload'): Command =>
  (call) => {
    const board = find(call, 'board', BOARD);
    if (!board) return {};
    const { mime, hash, size, fileName, url } = read(call.params, {
      mime: 'string',
      hash: 'string',
      size: 'number',
      fileName: 'string',
      url: 'string',
    });
    // The names are built from `field`: for `headerBG` they are `headerBG`, `headerBGMime` and
    // `headerBGFileName`. `clearPicture` sets the same three to null, so the two have to be
    // changed together.
    change(call, board, {
      [field]: { hash, size, path: url },
      [`${field}Mime`]: mime,
      [`${field}FileName`]: fileName,
    });
    return {};
  };
const clearPicture =
  (field: 'headerBG' | 'headerBGPreviousUpload'): Command =>
  (call) => {
    const board = find(call, 'board', BOARD);
    if (board) change(call, board, { [field]: null, [`${field}Mime`]: null, [`${field}FileName`]: null });
    return {};
  };

// ---------------------------------------------------------------------------------------------- widgets

interface WidgetChange {
  noteToPin?: string;
  noteToUnpin?: string;
  isEnabled?: boolean;
  desktopWidth?: number;
  desktopSortWeight?: string;
  mobileSortWeight?: string;
}
/** `moved` are the widgets that get new places in the same step. */
function customize(call: CommandCall, params: CommandCall['params'], moved: ReadonlySet<unknown>): void {
  // `widgetsArrange` passes the parameters of one widget at a time, so they replace those of the
  // call before the widget is looked up.
  let widget = find({ ...call, params }, 'widget', WIDGET);
  if (!widget) return;
  const { noteToPin, noteToUnpin, isEnabled, desktopWidth, ...weights }: WidgetChange = read(
    params,
    widgetCustomizeFields,
  );
  // Put as a negation so that NaN, which fails both comparisons, is refused too. The check comes
  // before any pin is touched.
  if (desktopWidth !== undefined && !(desktopWidth >= 1 && desktopWidth <= 3)) throw badData('desktopWidth');
  // A widget that pins A is unpinned by `noteToUnpin` A but not by B. Without a `pinnedNoteID` the
  // note is compared with itself, so any `noteToUnpin` goes through. A new pin always replaces the
  // old one.
  const { pinnedNoteID } = widget;
  // The pinned note may be missing here, if the pin got lost.
  if (noteToPin || (noteToUnpin && noteToUnpin === (pinnedNoteID ?? noteToUnpin)))
    widget = unpin(call, widget);
  if (noteToPin) {
    needReadable(call, noteToPin);
    widget = pin(call, widget, noteToPin);
  }
  // Widgets that move in the same step give up their places, so their present weights don't count
  // as taken.
  const others = widgetsOf(call).filter(({ ref }) => !moved.has(ref.id));
  const place = (form: 'desktop' | 'mobile', sortWeight: string | undefined, width?: number) => {
    if (!sortWeight && width === undefined) return {};
    const known = widget[form] as Placement;
    const taken = others.map((other) => (other[form] as Placement | undefined)?.sortWeight ?? '');
    // The present placement is spread first, because the object is replaced as a whole. A change
    // of `width` to 2 alone thus keeps the `sortWeight`.
    const next = {
      ...known,
      ...(sortWeight && { sortWeight: freeWeight(sortWeight, taken) }),
      ...(width !== undefined && { width }),
    };
    return { [form]: next };
  };
  // Only fields that were given are passed on. `isEnabled` is compared with undefined so that
  // false gets through.
  change(call, widget, {
    ...(isEnabled !== undefined && { isEnabled }),
    ...place('desktop', weights.desktopSortWeight, desktopWidth),
    ...place('mobile', weights.mobileSortWeight),
  });
}
const widgetCustomize: Command = (call) => {
  // The widget's own present weight must not stand in its way, so it counts as moved.
  customize(call, call.params, new Set([call.params.widget]));
  return {};
};
/** A board has about a dozen widgets. */
const MOST_ARRANGED = 200;
const widgetsArrange: Command = (call) => {
  const { widgets } = call.params;
  // Everything is checked before the first widget changes. A list of 200 is accepted, one of 201
  // isn't.
  if (!Array.isArray(widgets) || !widgets.every(isRecord) || widgets.length > MOST_ARRANGED)
    throw badData('widgets');
  // Collected before the loop, so that two widgets can swap weights: when the first takes the
  // weight of the second, that no longer counts as taken.
  const moved = new Set(widgets.map(({ widget }) => widget));
  for (const params of widgets) customize(call, params, moved);
  return {};
};
const widgetUnpinNote: Command = (call) => {
  const { note, notes } = read(call.params, { note: 'ID', notes: 'ID[]' }) as {
    note?: string;
    notes?: string[];
  };
  if (note) unpinNotes(call, [note]);
  // Unlike `note`, these are tied to one widget, the user's Pinned one.
  if (notes) unpinNotes(call, notes, homeWidgetID(call.user.id, WidgetType.Pinned));
  return {};
};

const changeWidget =
  (fieldsOf: (params: CommandCall['params']) => Record<string, unknown>): Command =>
  (call) => {
    const widget = find(call, 'widget', WIDGET);
    if (widget) change(call, widget, fieldsOf(call.params));
    return {};
  };
const widgetSetSelectedTab = changeWidget((params) => ({
  selectedTab: read(params, { tabToSelect: AllTabsValues }).tabToSelect,
}));
/**
 * Takes back the soft deletion by `widgetDelete`. A widget that was removed altogether can't be
 * found here, and then nothing happens.
 */
const widgetRestore = changeWidget(() => ({ softDelete: false }));
const widgetDelete: Command = (call) => {
  const widget = find(call, 'widget', WIDGET);
  if (!widget) return {};
  // Widgets with a deterministic id stay as entities and are only marked, so `widgetRestore` can
  // bring them back. Others are really removed.
  if (BoardDeterministicIdGenerator.isDeterministicId(widget.ref.id))
    change(call, widget, { softDelete: true });
  else call.service.entities.remove(widget.ref);
  return {};
};

interface PadText {
  content: string;
  hash: string;
}
/**
 * Keeps a text that conflicts with the one on the pad. It replaces the conflicting text that it was written from, if there
 * is one.
 */
function keepBeside(call: CommandCall, widget: Entity, text: PadText, previousHash?: string): void {
  const { service, ids, timestamp } = call;
  const all = service.entities.list(own(call), WIDGET_CONTENT_CONFLICT);
  const textOf = (one: Entity) => one.content as PadText;
  // The same content comes first, so a repeated command doesn't keep a text twice. Only then is
  // the text with the previous hash replaced. Without `previousHash` just the content can match.
  const known =
    all.find((one) => textOf(one).content === text.content) ??
    all.find((one) => textOf(one).hash === previousHash);
  // The caller may have chosen the id for the new conflict. Each entry is a key with its value,
  // and the second element of that value is the id. If it isn't a string, a random one is made.
  const given = Object.entries(ids ?? {}).find(([key]) => key.startsWith('WidgetContentConflict|'))?.[1][1];
  const ref = { id: typeof given === 'string' ? given : randomUUID(), type: WIDGET_CONTENT_CONFLICT };
  if (known) change(call, known, { content: text });
  else if (!service.entities.audienceOf(ref))
    put(call, ref, { created: timestamp, updated: timestamp, content: text, parentEntity: widget.ref });
}
const widgetScratchPadSetContent: Command = (call) => {
  const widget = find(call, 'widget', WIDGET);
  if (!widget) return {};
  const { scratchPadContent: next = '', previousContentHash: previousHash } = read(call.params, {
    scratchPadContent: 'string',
    previousContentHash: 'string',
  }) as { scratchPadContent?: string; previousContentHash?: string };
  const present = widget.content as PadText;
  // An overtaken text doesn't reach the pad. It is kept beside it, unless it is empty or the same
  // as what is there.
  if (call.service.entities.isOvertaken(widget.ref, 'content')) {
    if (next && next !== present.content) keepBeside(call, widget, scratchPadBlob(next), previousHash);
    return {};
  }
  // In a conflict the new text takes the pad and the present one is kept beside it. If the pad has
  // "a" and a conflicting "b" arrives, "b" is shown and "a" becomes the conflict. An empty text
  // that conflicts leaves the pad as it is, so it can't wipe out what its sender hadn't seen.
  const isConflict = isScratchPadConflict({ ...present, next, previousHash });
  if (isConflict && next) keepBeside(call, widget, present);
  change(call, widget, isConflict && !next ? {} : { content: scratchPadBlob(next) });
  return {};
};
const widgetResolveConflict: Command = (call) => {
  const conflict = find(call, 'conflict', WIDGET_CONTENT_CONFLICT);
  // The hash tells which text was meant. If the conflict has been given another text since, it
  // stays.
  const isMeant = (conflict?.content as { hash: string } | undefined)?.hash === call.params.conflictHash;
  if (conflict && isMeant) call.service.entities.remove(conflict.ref);
  return {};
};

/**
 * The keys are the names by which commands are called, as in the requests of `seedBoard`, so
 * renaming one breaks its callers.
 */
export const boardCommands = {
  boardCreateHome,
  boardDeleteHeaderBG: clearPicture('headerBG'),
  boardDeletePreviousHeaderBG: clearPicture('headerBGPreviousUpload'),
  boardSetHeaderBG: setPicture('headerBG'),
  boardSetPreviousHeaderBG: setPicture('headerBGPreviousUpload'),
  widgetCustomize,
  widgetDelete,
  widgetResolveConflict,
  widgetRestore,
  widgetScratchPadSetContent,
  widgetSetSelectedTab,
  widgetUnpinNote,
  widgetsArrange,
};
