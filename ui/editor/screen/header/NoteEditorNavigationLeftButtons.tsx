/*
 * Draws the buttons at the start of the header while a note is being written: done, expand, undo
 * and redo. What can be pressed is decided by the caller and comes in as props, while the layout
 * of the split view comes from its context. ExpandButton changes that context itself and is also
 * used alone by the header.
 */
import { useContext } from 'react';
import { LayoutAnimation } from 'react-native';
import { ExpandCollapseLayoutAnimation, SplitViewBarContext } from '../../../app/split/SplitViewBar';
import { textsOf } from '../../../i18n';
import {
  CheckIcon,
  CollapseIcon,
  closeToBar,
  ExpandIcon,
  HeaderImageButton,
  OrbletAnchor,
  OrbletLocation,
  RedoIcon,
  TooltipAnchor,
  TooltipLocation,
  TooltipPosition,
  UndoIcon,
  useTheme,
} from '../../../kit';

const text = textsOf('NoteEditor');

/** Gives the note the whole width, or the list its place back. */
export function ExpandButton() {
  const { isDetailFullWidth, setIsDetailFullWidth } = useContext(SplitViewBarContext);
  return (
    <HeaderImageButton
      image={isDetailFullWidth ? CollapseIcon : ExpandIcon}
      accessibilityLabel={text(isDetailFullWidth ? 'noteEditorCollapse' : 'noteEditorExpand')}
      onPress={() => {
        // Must come before the change of state, since it animates the layout that follows next.
        LayoutAnimation.configureNext(ExpandCollapseLayoutAnimation);
        setIsDetailFullWidth(!isDetailFullWidth);
      }}
    />
  );
}

interface Props {
  canUndo: boolean;
  canRedo: boolean;
  isDoneEnabled: boolean;
  isExpandDisabled: boolean;
  onUndo(): void;
  onRedo(): void;
  onDone(): void;
}
/**
 * The button to expand only appears if the window isn't compact, isMasterFullWidth is set and the
 * caller hasn't disabled it.
 */
export function NoteEditorNavigationLeftButtons({
  canUndo,
  canRedo,
  isDoneEnabled,
  isExpandDisabled,
  onUndo,
  onRedo,
  onDone,
}: Props) {
  const { primaryColor, iconTintColor, formattingBar } = useTheme();
  const { isHorizCompact, isMasterFullWidth } = useContext(SplitViewBarContext);
  // A disabled button gets the grey of the formatting bar, whatever its own colour. Only “Done”
  // passes a tint; undo and redo fall back to the usual icon colour.
  const tintOf = (canPress: boolean, tint = iconTintColor) =>
    canPress ? tint : formattingBar.disabledIconColor;
  // “Done” has the anchors for the tooltip and the orblet around it. The tooltip's anchor must not
  // grow or shrink to a share of the row, hence its flex values. Undo and redo are repeatable, so
  // each must be disabled as soon as nothing is left to do.
  return (
    <>
      <TooltipAnchor
        tooltipLocation={TooltipLocation.EditorCheck}
        position={TooltipPosition.BottomLeft}
        offsets={closeToBar}
        style={{ flex: 0, flexBasis: 'auto' }}
      >
        <OrbletAnchor orbletLocation={OrbletLocation.NoteEditorDone}>
          <HeaderImageButton
            image={CheckIcon}
            tintColor={tintOf(isDoneEnabled, primaryColor)}
            disabled={!isDoneEnabled}
            accessibilityLabel={text('noteEditorDone')}
            onPress={onDone}
          />
        </OrbletAnchor>
      </TooltipAnchor>
      {isHorizCompact || !isMasterFullWidth || isExpandDisabled ? null : <ExpandButton />}
      <HeaderImageButton
        image={UndoIcon}
        tintColor={tintOf(canUndo)}
        disabled={!canUndo}
        isRepeatable
        accessibilityLabel={text('noteEditorUndo')}
        onPress={onUndo}
      />
      <HeaderImageButton
        image={RedoIcon}
        tintColor={tintOf(canRedo)}
        disabled={!canRedo}
        isRepeatable
        accessibilityLabel={text('noteEditorRedo')}
        onPress={onRedo}
      />
    </>
  );
}
