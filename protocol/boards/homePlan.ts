/** Works out what a home board still lacks, the same on the device and at the service. */
import { cloneMutable } from '../../core/immutable';
import type { EdgeEntry } from '../../core/stash';
import { BoardType, DesktopLayout, type Feature, type FormFactor, homeBoardID, MobileLayout } from './model';
import type { BoardFeatureSchemaManager, FeatureVersions } from './schemaManager';

type Fields = Record<string, unknown>;
interface HomeBoardRequest extends FeatureVersions {
  userID: number;
  timestamp: number;
  /** Brings the usual widgets back to where they belong, of one form factor or of both. */
  resetLayout?: boolean;
  platform?: FormFactor | null;
  /** As they are; null for a board that isn't there. */
  board: Fields | null;
  widgets: ReadonlyMap<string, Fields>;
}
interface HomeBoardPlan {
  isNewBoard: boolean;
  /** The whole board where it is new, else its changed fields; null where nothing changes. */
  board: Fields | null;
  created: Map<string, { widget: Fields; edge: EdgeEntry }>;
  updated: Map<string, Fields>;
}

export function planHomeBoard(
  manager: BoardFeatureSchemaManager,
  { userID, timestamp, resetLayout = false, platform, board, widgets, ...requested }: HomeBoardRequest,
): HomeBoardPlan {
  const merged = manager.mergeToMinimumFeatureVersions(requested.features, requested.versions, board);
  const wanted = manager.withoutLaterVersions(merged, board);
  const summary = manager.generateDefaultLayout(userID, wanted);
  const { widgetDefaultsById } = summary;
  const updated = new Map<string, Fields>();
  for (const [id, widget] of widgets) {
    const defaults = widgetDefaultsById.get(id);
    const fields = cloneMutable(widget);
    if (resetLayout && defaults) {
      manager.applyWidgetDefaults(fields, defaults, platform);
      const { isEnabled, desktop, mobile } = fields;
      updated.set(id, { isEnabled, desktop, mobile, softDelete: false, updated: timestamp });
    }
    manager.adjustBoardLayoutSummary(summary, fields);
  }
  const created: HomeBoardPlan['created'] = new Map();
  const boardID = homeBoardID(userID);
  for (const [id, defaults] of widgetDefaultsById)
    if (!widgets.has(id))
      created.set(id, manager.createWidgetAndEdge({ timestamp }, boardID, summary, id, defaults));

  const changes: Fields = {};
  for (const [i, feature] of wanted.features.entries())
    manager.upgradeSchema({
      feature: feature as Feature,
      featureVersion: wanted.versions[i]!,
      widgetMutations: updated,
      boardMutation: changes,
      board,
    });
  const made = {
    boardType: BoardType.Home,
    desktop: { layout: DesktopLayout.ThreeColumnFlex },
    mobile: { layout: MobileLayout.SingleColumnStack },
    created: timestamp,
  };
  const hasChanged = !board || Object.keys(changes).length > 0;
  return {
    isNewBoard: !board,
    board: hasChanged ? { ...(!board && made), ...changes, updated: timestamp } : null,
    created,
    updated,
  };
}
