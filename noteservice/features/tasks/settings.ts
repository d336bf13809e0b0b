import { getTaskUserSettingsIdByUserId, taskSettingsFields } from '../../../protocol/tasks';
import { ClientVantleTypes } from '../../../protocol/vantle';
import type { Command, CommandCall } from '../../commands';
import { needEditable, read, readText } from '../calls';

function changeSettings({ service, user, timestamp }: CommandCall, fields: Record<string, unknown>) {
  const ref = {
    id: getTaskUserSettingsIdByUserId(user.id),
    type: ClientVantleTypes.EntityType.TASK_USER_SETTINGS,
  };
  const known = service.entities.get(ref);
  const fresh = { ref, label: 'USER_TASK_SETTINGS_LABEL', ownerId: user.id, created: timestamp };
  service.entities.put({ ...(known ?? fresh), updated: timestamp, ...fields }, { user: user.id });
  return { result: { result: ref.id } };
}

const taskUserSettingsUpsert: Command = (call) => changeSettings(call, read(call.params, taskSettingsFields));
const taskUserSettingsSetDefaultTaskNote: Command = (call) => {
  const defaultTaskNoteID = readText(call.params, 'noteID');
  needEditable(call, defaultTaskNoteID);
  return changeSettings(call, { ...read(call.params, { pinDefaultTaskNote: 'boolean' }), defaultTaskNoteID });
};

export const settingsCommands = { taskUserSettingsSetDefaultTaskNote, taskUserSettingsUpsert };
