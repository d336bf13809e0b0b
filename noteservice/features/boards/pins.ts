/** The note that a widget shows. Devices get an association; the service itself finds it by a field. */
import { ClientVantleTypes } from '../../../protocol/vantle';
import type { CommandCall } from '../../commands/commands';
import type { Entity } from '../../commands/entities';
import { change } from '../calls';

const { NOTE, WIDGET } = ClientVantleTypes.EntityType;
const { LINK } = ClientVantleTypes.AssociationType;

export const own = ({ user }: CommandCall) => ({ user: user.id });
export const widgetsOf = (call: CommandCall): Entity[] => call.service.entities.list(own(call), WIDGET);
const refOf = (widget: Entity, noteID: string) => ({
  src: widget.ref,
  dst: { id: noteID, type: NOTE },
  type: LINK,
});

const isPinnedSince = ({ service }: CommandCall, widget: Entity): boolean =>
  service.entities.isOvertaken(widget.ref, 'pinnedNoteID');

/** Both functions return the changed widget. */
export function pin(call: CommandCall, widget: Entity, noteID: string): Entity {
  const { entities } = call.service;
  if (entities.noteOf(noteID)?.deleted || isPinnedSince(call, widget)) return widget;
  entities.link(refOf(widget, noteID), own(call));
  return change(call, widget, { pinnedNoteID: noteID });
}
export function unpin(call: CommandCall, widget: Entity): Entity {
  const noteID = widget.pinnedNoteID as string | null | undefined;
  if (isPinnedSince(call, widget)) return widget;
  if (noteID) call.service.entities.remove(refOf(widget, noteID));
  return change(call, widget, { pinnedNoteID: null });
}

/** Removes the notes from one widget, or from all of the user's. */
export function unpinNotes(call: CommandCall, noteIDs: readonly string[], widgetID?: string): void {
  for (const widget of widgetsOf(call))
    if (noteIDs.includes(String(widget.pinnedNoteID)) && (!widgetID || widget.ref.id === widgetID))
      unpin(call, widget);
}
