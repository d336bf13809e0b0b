/**
 * The usual widgets of a home board, those that optional features add, and where each of them goes. A feature has versions; a
 * board remembers the one that it has.
 */
import { NotFoundError } from '../../core/errors';
import { deepUpdateImmutable } from '../../core/immutable';
import { md5 } from '../../core/md5';
import {
  DefaultWidgetRanker,
  LexoRankEndWeight,
  type LexoRankHandler,
  LexoRankMaxChar,
  LexoRankMinChar,
} from '../../core/ranks';
import type { EdgeEntry } from '../../core/stash';
import {
  BoardEntityTypes,
  BoardType,
  ClippedTabs,
  CommonTabs,
  Feature,
  FormFactor,
  homeWidgetID,
  type Placement,
  WidgetType,
} from './model';

type Fields = Record<string, unknown>;
export interface WidgetDefaults {
  boardType: BoardType;
  widgetType: WidgetType;
  mobileSortWeight: string;
  desktopSortWeight: string;
  desktopWidth: number;
  isEnabled: boolean;
  selectedTab?: string;
  /** 0 for the first one of its type. */
  widgetIndex: number;
  /** Goes behind everything that is on the board already. */
  appendToEnd?: boolean;
}
/**
 * Shared and changed while a board is planned: the two maxima begin at the last usual widget, and
 * can rise with each widget that is there and each one appended. So the present widgets have to go
 * through `adjustBoardLayoutSummary` before the first `createWidgetAndEdge`, or an appended one
 * could land among them.
 */
export interface BoardLayoutSummary {
  /** By id, in the order of the layout. */
  widgetDefaultsById: Map<string, WidgetDefaults>;
  maxDesktopSortWeight: string;
  maxMobileSortWeight: string;
  lexoRankHandler: LexoRankHandler;
}
interface SchemaChange {
  feature: Feature;
  featureVersion: number;
  /** Pending changes by the widget's id. */
  widgetMutations: Map<string, Fields>;
  boardMutation: Fields;
  board: Fields | null;
}
interface FeatureUpgradeStep {
  /** The widgets that the step adds to a board. */
  widgetTypeGenerator(): WidgetType[];
  /** What it changes on a board that is there already. */
  schemeUpgradeConverter(change: SchemaChange): {
    widgets?: { id: string; mutation: Fields }[];
    board?: Fields;
  };
}
type UsualWidget = [WidgetType, desktopWidth: number, selectedTab?: string];
/** In the order of the board. */
const usual: readonly UsualWidget[] = [
  [WidgetType.OnboardingChecklist, 1],
  [WidgetType.Notes, 2, CommonTabs.Recent],
  [WidgetType.ScratchPad, 1],
  [WidgetType.Pinned, 1],
  [WidgetType.Clipped, 2, ClippedTabs.WebClips],
  [WidgetType.Notebooks, 1, CommonTabs.Recent],
  [WidgetType.Tags, 1],
  [WidgetType.Shortcuts, 1],
];
/**
 * A step that only brings a new widget. It changes no fields of a board that exists, yet
 * `upgradeSchema` still records the version.
 */
const adds = (widgetType: WidgetType): FeatureUpgradeStep => ({
  widgetTypeGenerator: () => [widgetType],
  schemeUpgradeConverter: () => ({}),
});
/**
 * A step's place in its list is its version: index 0 leads to version 1. Boards store that number,
 * so a new step belongs at the end; one put in between would be skipped by boards that are past
 * it.
 */
const pipelines: Readonly<Record<string, readonly FeatureUpgradeStep[]>> = {
  [Feature.Calendar]: [adds(WidgetType.Calendar)],
  [Feature.Tasks]: [adds(WidgetType.Tasks)],
};
/**
 * Ranks are compared as plain texts; a missing one leaves `a`.
 */
const highest = (a: string, b: string | undefined): string => (b !== undefined && b > a ? b : a);

export class BoardFeatureSchemaManager {
  /** Which features this client shows. */
  private readonly schema: Readonly<Record<string, boolean | undefined>>;
  constructor({ schema }: { schema: Readonly<Record<string, boolean | undefined>> }) {
    this.schema = schema;
  }

  static formFeatureKey(feature: string): string {
    return `${feature}Version`;
  }

  /**
   * Gives the steps after the stored version, up to and including `version`. With one step in the
   * pipeline, version 1 gives that step to a board without a stored version and nothing to a board
   * at 1; version 2 throws.
   */
  getUpgradePipeline(board: Fields | null, feature: string, version: number): readonly FeatureUpgradeStep[] {
    // An own key is required, so a name that plain objects inherit, such as `constructor`, counts
    // as unknown.
    const steps = Object.hasOwn(pipelines, feature) ? pipelines[feature]! : [];
    if (!steps.length) throw new NotFoundError(`No feature pipeline for ${feature}`);
    if (version - 1 >= steps.length)
      throw new NotFoundError(`Feature pipeline for ${feature} does not support version ${version}`);
    const stored = board?.[BoardFeatureSchemaManager.formFeatureKey(feature)];
    return steps.slice(typeof stored === 'number' ? stored : 0, version);
  }

  filterFeaturesRequested(features: readonly string[], versions: readonly number[]): FeatureVersions {
    const kept = features.flatMap((feature, i) =>
      this.schema[feature] ? [{ feature, version: versions[i]! }] : [],
    );
    return {
      features: kept.map(({ feature }) => feature),
      versions: kept.map(({ version }) => version),
    };
  }

  /** A board keeps the features that it has, and none goes back to an earlier version. */
  mergeToMinimumFeatureVersions(
    features: readonly string[],
    versions: readonly number[],
    board: Fields | null,
  ): FeatureVersions {
    if (!board) return { features: [...features], versions: [...versions] };
    const merged: FeatureVersions = { features: [], versions: [] };
    // The result follows the order of `Feature`, not that of the request, and a requested name
    // that isn't in `Feature` drops out.
    for (const feature of Object.values(Feature)) {
      const at = features.indexOf(feature);
      const stored = board[BoardFeatureSchemaManager.formFeatureKey(feature)];
      // Requested 1 and stored 2 give 2; a feature that is stored but not requested keeps its
      // stored version.
      const known = [at < 0 ? undefined : versions[at], stored].filter((one) => typeof one === 'number');
      if (!known.length) continue;
      merged.features.push(feature);
      merged.versions.push(Math.max(...known));
    }
    return merged;
  }

  /** A later version of the app may have given the board more than this one knows, which stays as it is. */
  withoutLaterVersions({ features, versions }: FeatureVersions, board: Fields | null): FeatureVersions {
    // Only a version that equals the stored one is lowered. With 3 stored and one known step it
    // becomes 1, so the layout can be made; `upgradeSchema` then slices from 3 to 1, finds no step
    // and leaves the 3. A requested version above the stored one isn't lowered, and makes
    // `getUpgradePipeline` throw if there is no step for it.
    const latest = (feature: string, version: number) =>
      board?.[BoardFeatureSchemaManager.formFeatureKey(feature)] === version
        ? Math.min(version, pipelines[feature]?.length ?? 0)
        : version;
    return { features, versions: versions.map((version, i) => latest(features[i]!, version)) };
  }

  generateDefaultLayout(
    userID: number,
    { features, versions }: FeatureVersions,
    boardType: BoardType = BoardType.Home,
  ): BoardLayoutSummary {
    const lexoRankHandler = DefaultWidgetRanker;
    // Null in place of the board asks for the steps from the first one on, so the layout has the
    // widgets of all versions up to the wanted one, whatever the board holds.
    const added = features.flatMap((feature, i) =>
      this.getUpgradePipeline(null, feature, versions[i]!).flatMap((step) => step.widgetTypeGenerator()),
    );
    const widgets = [...usual, ...added.map((widgetType): UsualWidget => [widgetType, 1])];
    const mobile = lexoRankHandler.distribute(widgets.length);
    // On the desktop the first one stands apart, above all others.
    const desktop = [LexoRankMinChar, ...lexoRankHandler.distribute(widgets.length - 1)];
    const layout = widgets.map(
      ([widgetType, desktopWidth, selectedTab], i): WidgetDefaults => ({
        boardType,
        widgetType,
        mobileSortWeight: mobile[i]!,
        desktopSortWeight: desktop[i]!,
        desktopWidth,
        isEnabled: true,
        widgetIndex: widgets.slice(0, i).filter(([type]) => type === widgetType).length,
        ...(selectedTab && { selectedTab }),
        ...(i >= usual.length && { appendToEnd: true }),
      }),
    );
    // The maxima are those of the last usual widget, at index 7. The added ones are left out,
    // since they must still find their place behind what is on the board.
    return {
      widgetDefaultsById: new Map(
        layout.map((one) => [homeWidgetID(userID, one.widgetType, one.widgetIndex), one]),
      ),
      maxDesktopSortWeight: desktop[usual.length - 1]!,
      maxMobileSortWeight: mobile[usual.length - 1]!,
      lexoRankHandler,
    };
  }

  /** Without a form factor both are laid out; other fields of a placement stay as they are. */
  applyWidgetDefaults(fields: Fields, defaults: WidgetDefaults, formFactor?: FormFactor | null): void {
    const { widgetType, boardType, isEnabled, desktopWidth, desktopSortWeight, mobileSortWeight } = defaults;
    Object.assign(fields, { widgetType, boardType, isEnabled });
    // Each test excludes the other form factor, so null and undefined pass both. The desktop width
    // is reset along with the rank; on mobile a width that is there is kept.
    if (formFactor !== FormFactor.Mobile)
      fields.desktop = {
        ...((fields.desktop as Placement | undefined) ?? { panelKey: null, height: 1 }),
        width: desktopWidth,
        sortWeight: desktopSortWeight,
      };
    if (formFactor !== FormFactor.Desktop)
      fields.mobile = {
        ...((fields.mobile as Placement | undefined) ?? { panelKey: null, height: 1, width: 1 }),
        sortWeight: mobileSortWeight,
      };
  }

  /** Takes in how far the widgets reach that are on the board. */
  adjustBoardLayoutSummary(summary: BoardLayoutSummary, widget: Fields): void {
    const { desktop, mobile } = widget as { desktop?: Placement; mobile?: Placement };
    summary.maxDesktopSortWeight = highest(summary.maxDesktopSortWeight, desktop?.sortWeight);
    summary.maxMobileSortWeight = highest(summary.maxMobileSortWeight, mobile?.sortWeight);
  }

  createWidgetAndEdge(
    { timestamp }: { timestamp: number },
    boardID: string,
    summary: BoardLayoutSummary,
    widgetID: string,
    defaults: WidgetDefaults,
  ): { widget: Fields; edge: EdgeEntry } {
    const fields: Fields = {
      created: timestamp,
      updated: timestamp,
      selectedTab: defaults.selectedTab ?? null,
      content: { localChangeTimestamp: 0, size: 0, hash: md5(''), content: '', path: '' },
    };
    let { mobileSortWeight, desktopSortWeight } = defaults;
    if (defaults.appendToEnd) {
      // A rank that is behind the last one already stays. Otherwise it is replaced: where the last
      // is `t`, a default of `k` gives way to a rank between `t` and the end weight.
      const behind = (weight: string, last: string) => {
        if (weight > last) return weight;
        const { lexoRankHandler } = summary;
        try {
          return lexoRankHandler.between(last, LexoRankEndWeight);
        } catch {
          // Where `between` throws, the rank is the highest character repeated to the full length.
          return LexoRankMaxChar.repeat(lexoRankHandler.maxLength());
        }
      };
      mobileSortWeight = behind(mobileSortWeight, summary.maxMobileSortWeight);
      desktopSortWeight = behind(desktopSortWeight, summary.maxDesktopSortWeight);
      // The next appended widget is measured against this one, so Calendar and Tasks made in one
      // plan don't both aim for the place behind the same widget.
      summary.maxMobileSortWeight = mobileSortWeight;
      summary.maxDesktopSortWeight = desktopSortWeight;
    }
    // Without a form factor both placements are made, and since `fields` has none yet, they start
    // with no panel and height 1.
    this.applyWidgetDefaults(fields, { ...defaults, mobileSortWeight, desktopSortWeight });
    const edge = {
      srcID: boardID,
      srcType: BoardEntityTypes.Board,
      srcPort: 'children',
      dstID: widgetID,
      dstType: BoardEntityTypes.Widget,
      dstPort: 'parent',
    };
    return { widget: fields, edge };
  }

  /** Adds to the pending changes what the steps from the board's version to the wanted one do. */
  upgradeSchema(change: SchemaChange): void {
    const { feature, featureVersion, widgetMutations, boardMutation, board } = change;
    const steps = this.getUpgradePipeline(board, feature, featureVersion);
    // For a board that is up to date this leaves `boardMutation` untouched, by which
    // `planHomeBoard` sees that nothing has changed. It also keeps a higher stored version from
    // being overwritten.
    if (!steps.length) return;
    for (const step of steps) {
      const { widgets = [], board: changed } = step.schemeUpgradeConverter(change);
      for (const { id, mutation } of widgets) {
        const pending = widgetMutations.get(id);
        if (pending) Object.assign(pending, deepUpdateImmutable(pending, mutation));
      }
      if (changed) Object.assign(boardMutation, deepUpdateImmutable(boardMutation, changed));
    }
    // Written even if no step changed a field, as with `adds`; otherwise the same steps would be
    // due again the next time.
    boardMutation[BoardFeatureSchemaManager.formFeatureKey(feature)] = featureVersion;
  }
}
/**
 * Parallel lists: `versions[i]` belongs to `features[i]`, so both must be filtered and ordered
 * together.
 */
export interface FeatureVersions {
  features: string[];
  versions: number[];
}
