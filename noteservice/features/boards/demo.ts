/*
 * Fills the home board of one demo account and leaves other users alone. Three commands run one
 * after another through `runCommand`, just like those of a device. The board has to come first,
 * because the widget commands do nothing, without an error, if their widget doesn't exist. A
 * command that does report an error ends the seeding with an exception.
 */
import { homeWidgetID, WidgetType } from '../../../protocol/boards';
import { runCommand } from '../../commands/commands';
import { demoAccount } from '../../demo';
import type { Service } from '../../service';
import type { DemoUser } from '../defineFeature';

/**
 * Has to be the key of a note in `notes`.
 */
const PINNED = 'Porto, four days in May';
const SCRATCH_PAD = `Hanne has the second key, ask her before Friday
Lamp over the table: 60 cm at most
Maren rang, call back tonight`;

/** The board of the first demo account, made and filled by the commands that devices send. */
export function seedBoard(service: Service, { user, notes }: DemoUser): void {
  if (user.email !== demoAccount.email) return;
  const widget = (type: WidgetType) => homeWidgetID(user.id, type);
  const commands = {
    boardCreateHome: { features: [], featureVersions: [] },
    widgetCustomize: { widget: widget(WidgetType.Pinned), noteToPin: notes.get(PINNED) },
    widgetScratchPadSetContent: {
      widget: widget(WidgetType.ScratchPad),
      scratchPadContent: SCRATCH_PAD,
    },
  };
  for (const [name, params] of Object.entries(commands)) {
    const request = { name, mutationID: `demo:${name}`, params, ids: {}, timestamp: service.now() };
    const { error } = runCommand(service, user, request);
    if (error) throw new Error(`${name}: ${JSON.stringify(error)}`);
  }
}
