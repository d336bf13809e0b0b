/*
 * Draws a row of tool buttons and, above it, an island with the tools of the group that is open.
 * The tool in hand belongs to the parent: a press reports it through `onTool`, and the bar shows
 * it once it comes back as `tool`. The bar itself remembers just the open group and the tool last
 * picked in each. Both are kept by position in `groups`, so the order of the groups must not
 * change while the bar is mounted.
 */
import { type ReactNode, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { textsOf } from '../../i18n';
import type { PictureLike } from '../../kit';
import {
  barFontScale,
  corners,
  HalcyonText,
  shadows,
  sideKeys,
  space,
  TintedPicture,
  useCloseHandler,
  useIconScale,
  useSafeAreaInsets,
  useTheme,
} from '../../kit';
import { ShapesIcon, StampIcon, toolIcons } from './icons';
import { Tool } from './tools';

const ink = textsOf('InkScreen');
const annotation = textsOf('Pintle');
/**
 * Functions, so that a text is looked up when a button is drawn and not when the module loads. The
 * `Record` type makes a new tool without a name a type error.
 */
const names: Record<Tool, () => string> = {
  [Tool.Pen]: () => annotation('markerTool'),
  [Tool.Highlighter]: () => annotation('highlighterTool'),
  [Tool.Eraser]: () => ink('inkEraserTool'),
  [Tool.Lasso]: () => ink('inkLassoTool'),
  [Tool.Arrow]: () => annotation('arrowTool'),
  [Tool.Rectangle]: () => annotation('rectangleTool'),
  [Tool.RoundedRectangle]: () => annotation('roundedRectangleTool'),
  [Tool.Ellipse]: () => annotation('ellipseTool'),
  [Tool.Line]: () => annotation('lineTool'),
  [Tool.Text]: () => annotation('textTool'),
  [Tool.Pixelate]: () => annotation('blur'),
  [Tool.Reject]: () => annotation('stampDiscardTool'),
  [Tool.Exclaim]: () => annotation('stampAttentionTool'),
  [Tool.Question]: () => annotation('stampQuestionTool'),
  [Tool.Accept]: () => annotation('stampAcceptTool'),
  [Tool.Perfect]: () => annotation('stampPerfectTool'),
};
const nameOfTool = (tool: Tool): string => names[tool]().trim();

/** Tools that share a button; it shows the one that was used last, unless it has a picture of its own. */
export interface ToolGroup {
  /**
   * Must not be empty, as the first tool is shown until another is picked. It is also the key of
   * the group's button, so no two groups may begin with the same tool.
   */
  tools: readonly Tool[];
  name?: string;
  icon?: PictureLike;
}
export const groupIcons = { shapes: ShapesIcon, stamps: StampIcon };

interface Props {
  groups: readonly ToolGroup[];
  tool: Tool;
  /** Of the tool in hand. */
  activeColor?: string;
  /** What stands beside a tool's picture, such as its colour. */
  detailOf?(tool: Tool): ReactNode;
  /** A tool is pressed again or held, for its colours and sizes. */
  onOptions?(tool: Tool): void;
  onTool(tool: Tool): void;
}
export function ToolBar({ groups, tool, activeColor, detailOf, onOptions, onTool }: Props) {
  const { formattingBar } = useTheme();
  const { bottom } = useSafeAreaInsets();
  // Filled only by a choice in the island. A tool that the parent sets by itself leaves no trace
  // here.
  const [lastUsed, setLastUsed] = useState<Partial<Record<number, Tool>>>({});
  const [openGroup, setOpenGroup] = useState<number>();
  const close = () => setOpenGroup(undefined);
  useCloseHandler(openGroup !== undefined, close);

  // A press on a group of several tools takes a tool and opens the island at once. With a pen in
  // hand, the first press on the shapes takes the last used shape and shows the others; a second
  // press just closes the island, since a shape is in hand by then.
  const pressGroup = ({ tools }: ToolGroup, i: number) => {
    const isInHand = tools.includes(tool);
    if (tools.length > 1) setOpenGroup(openGroup === i ? undefined : i);
    else close();
    // Only a tool that has its button to itself gets its options by a second press, because in a
    // group that press opens or closes the island.
    if (!isInHand) onTool(lastUsed[i] ?? tools[0]!);
    else if (tools.length === 1) onOptions?.(tool);
  };
  // Does nothing for a group of several tools. The tool is taken before its options are asked for,
  // so that the parent hears of the change of tool first.
  const holdGroup = ({ tools: [only, ...others] }: ToolGroup) => {
    if (!only || others.length) return;
    close();
    onTool(only);
    onOptions?.(only);
  };
  // If `groups` has become shorter, the index finds nothing and no island is drawn.
  const opened = openGroup === undefined ? undefined : groups[openGroup];
  return (
    <View {...sideKeys}>
      {opened && openGroup !== undefined ? (
        <View
          role="radiogroup"
          aria-label={opened.name}
          style={[styles.island, { backgroundColor: formattingBar.backgroundColor }]}
        >
          {opened.tools.map((one) => (
            <ToolButton
              key={one}
              label={nameOfTool(one)}
              icon={toolIcons[one]}
              isOn={one === tool}
              onPress={() => {
                // Recorded under the open group's index, so its button keeps showing this tool
                // after one from another group is taken.
                setLastUsed({ ...lastUsed, [openGroup]: one });
                onTool(one);
                close();
              }}
            />
          ))}
        </View>
      ) : null}
      <View
        role="radiogroup"
        aria-label={ink('inkTools')}
        style={[
          styles.bar,
          { backgroundColor: formattingBar.backgroundColor, borderColor: formattingBar.borderColor },
          { paddingBottom: bottom },
        ]}
      >
        {groups.map((group, i) => {
          const isOn = group.tools.includes(tool);
          // The tool in hand comes first because the parent may have set it without the island, in
          // which case `lastUsed` holds an older one or none.
          const shown = isOn ? tool : (lastUsed[i] ?? group.tools[0]!);
          return (
            <ToolButton
              key={group.tools[0]}
              label={group.name ?? nameOfTool(shown)}
              icon={group.icon ?? toolIcons[shown]}
              isOn={isOn}
              isMarked
              activeColor={activeColor}
              isOpen={group.tools.length > 1 ? openGroup === i : undefined}
              onPress={() => pressGroup(group, i)}
              onLongPress={() => holdGroup(group)}
            >
              {detailOf?.(shown)}
            </ToolButton>
          );
        })}
      </View>
    </View>
  );
}

interface ToolButtonProps {
  label: string;
  icon: PictureLike;
  isOn: boolean;
  /** By a line above it; else by its ground. */
  isMarked?: boolean;
  /**
   * Undefined for a button that opens nothing, which leaves the attribute out; false would
   * announce a closed group.
   */
  isOpen?: boolean | undefined;
  activeColor?: string | undefined;
  onPress(): void;
  onLongPress?(): void;
  children?: ReactNode;
}
/**
 * `presses` gathers the press handlers, which go to `Pressable` as they are.
 */
function ToolButton({
  label,
  icon,
  isOn,
  isMarked,
  isOpen,
  activeColor,
  children,
  ...presses
}: ToolButtonProps) {
  const { formattingBar } = useTheme();
  // Buttons in the island get no `activeColor`, so they use the theme's.
  const active = activeColor ?? formattingBar.activeIconColor;
  return (
    <Pressable
      role="radio"
      accessibilityLabel={label}
      aria-checked={isOn}
      aria-expanded={isOpen}
      {...presses}
      style={[
        styles.button,
        isMarked
          ? [styles.marked, { borderTopColor: isOn ? active : 'transparent' }]
          : [styles.round, isOn && { backgroundColor: formattingBar.activeBackgroundColor }],
      ]}
    >
      <TintedPicture picture={icon} tint={isOn ? active : formattingBar.iconColor} />
      {children}
    </Pressable>
  );
}

/** A colour, with an edge that is seen in both themes. */
export const Dot = ({ color, size }: { color: string; size: number }) => {
  const { list } = useTheme();
  return (
    <View
      style={{
        width: size,
        height: size,
        borderRadius: corners.round,
        borderWidth: 1,
        borderColor: list.subtitleColor,
        backgroundColor: color,
      }}
    />
  );
};
export const ToolDetail = ({ color, label }: { color: string; label?: string | undefined }) => (
  <>
    <Dot color={color} size={14 * useIconScale()} />
    {label ? (
      <HalcyonText look="small" maxFontSizeMultiplier={barFontScale}>
        {label}
      </HalcyonText>
    ) : null}
  </>
);

/**
 * The island hangs from the top edge of the view around the bar and takes no room in the layout.
 * Marked buttons sit one point higher, so that their line covers the bar's own border.
 */
const styles = StyleSheet.create({
  bar: { flexDirection: 'row', justifyContent: 'center', borderTopWidth: 1 },
  button: {
    minWidth: 44,
    height: 48,
    flexDirection: 'row',
    gap: space.xs,
    alignItems: 'center',
    justifyContent: 'center',
  },
  marked: { flex: 1, maxWidth: 120, borderTopWidth: 3, top: -1 },
  round: { height: 44, borderRadius: corners.round },
  /** Over the sheet, which keeps its size. */
  island: {
    position: 'absolute',
    start: space.sm,
    bottom: '100%',
    marginBottom: space.md,
    flexDirection: 'row',
    gap: space.xs,
    padding: space.xs,
    borderRadius: corners.round,
    ...shadows.low,
  },
});
