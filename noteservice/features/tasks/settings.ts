/*
 * Stores task settings as one entity per user, found by an id derived from the user's id. Both
 * commands pass the fields they have read to one function that creates or changes that entity,
 * while a separate export clears a note that is gone from the settings of whoever had chosen it.
 */
import { getTaskUserSettingsIdByUserId, taskSettingsFields } from '../../../protocol/tasks';
import { ClientVantleTypes } from '../../../protocol/vantle';
import type { Command, CommandCall } from '../../commands/commands';
import type { EntityRef } from '../../commands/entities';
import { change, needEditable, read, readText } from '../calls';

const settingsOf = (userID: number): EntityRef => ({
  id: getTaskUserSettingsIdByUserId(userID),
  type: ClientVantleTypes.EntityType.TASK_USER_SETTINGS,
});
function changeSettings(call: CommandCall, fields: Record<string, unknown>) {
  const { service, user, timestamp } = call;
  const ref = settingsOf(user.id);
  const fresh = { ref, version: 0, label: 'USER_TASK_SETTINGS_LABEL', ownerId: user.id, created: timestamp };
  // Before the first change nothing is stored, so a new entity with version 0 stands in.
  change(call, service.entities.get(ref) ?? fresh, fields, { user: user.id });
  return { result: { result: ref.id } };
}

const taskUserSettingsUpsert: Command = (call) => changeSettings(call, read(call.params, taskSettingsFields));
const taskUserSettingsSetDefaultTaskNote: Command = (call) => {
  const defaultTaskNoteID = readText(call.params, 'noteID');
  // Has to come before the change, so that a note the user can't edit isn't stored as the default.
  needEditable(call, defaultTaskNoteID);
  return changeSettings(call, { ...read(call.params, { pinDefaultTaskNote: 'boolean' }), defaultTaskNoteID });
};

/** Call it when a note is gone: users who had it as the note for new tasks have none then. */
export function forgetDefaultTaskNote(call: CommandCall, noteID: string): void {
  for (const { id } of call.service.accounts.all()) {
    const settings = call.service.entities.get(settingsOf(id));
    // Accounts without settings are passed over, and those with another default note stay
    // unchanged.
    if (settings?.defaultTaskNoteID === noteID) change(call, settings, { defaultTaskNoteID: null });
  }
}

export const settingsCommands = { taskUserSettingsSetDefaultTaskNote, taskUserSettingsUpsert };
