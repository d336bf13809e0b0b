import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { Swatch } from '../../editor/panels/Swatch';
import { textsOf } from '../../i18n';
import {
  corners,
  shadows,
  sideKeys,
  space,
  TintedPicture,
  TrashIcon,
  useCloseHandler,
  useSafeAreaInsets,
  useTheme,
} from '../../kit';
import { toolIcons } from './icons';
import { type Choice, dotSizes } from './inks';
import { Tool } from './marks';

const ink = textsOf('InkScreen');
const annotation = textsOf('Pintle');
const names: Record<Tool, () => string> = {
  [Tool.Pen]: () => ink('inkPenTool'),
  [Tool.Highlighter]: () => ink('inkHighlighterTool'),
  [Tool.Arrow]: () => annotation('arrowTool'),
  [Tool.Rectangle]: () => annotation('rectangleTool'),
  [Tool.Text]: () => annotation('textTool'),
  [Tool.Eraser]: () => ink('inkEraserTool'),
};

interface Props {
  tools: readonly Tool[];
  tool: Tool;
  colors: readonly string[];
  choice: Choice;
  /** The colours and sizes are shown. */
  isChoosing: boolean;
  canClear: boolean;
  onTool(tool: Tool): void;
  onChoice(choice: Choice): void;
  onChoosing(isChoosing: boolean): void;
  onClear(): void;
}
export function ToolBar(props: Props) {
  const { tools, tool, choice, isChoosing, canClear, onTool, onChoosing, onClear } = props;
  const { formattingBar } = useTheme();
  const insets = useSafeAreaInsets();
  useCloseHandler(isChoosing, () => onChoosing(false));
  return (
    <View {...sideKeys}>
      {isChoosing ? <Choices {...props} /> : null}
      <View
        style={[
          styles.bar,
          { backgroundColor: formattingBar.backgroundColor, borderColor: formattingBar.borderColor },
          { paddingBottom: insets.bottom + space.xs },
        ]}
      >
        <View
          role="radiogroup"
          aria-label={ink('inkTools')}
          style={[styles.tools, { maxWidth: tools.length * WIDEST }]}
        >
          {tools.map((one) => (
            <Button
              key={one}
              role="radio"
              label={names[one]().trim()}
              isOn={one === tool}
              onPress={() => onTool(one)}
            >
              <TintedPicture
                picture={toolIcons[one]}
                tint={one === tool ? formattingBar.activeIconColor : formattingBar.iconColor}
              />
            </Button>
          ))}
        </View>
        {tool === Tool.Eraser ? (
          <Button label={ink('inkClearAll')} disabled={!canClear} onPress={onClear}>
            <TintedPicture
              picture={TrashIcon}
              tint={canClear ? formattingBar.iconColor : formattingBar.disabledIconColor}
            />
          </Button>
        ) : (
          <Button label={ink('inkColorAndWidth')} isOpen={isChoosing} onPress={() => onChoosing(!isChoosing)}>
            <Dot color={choice.color} size={24} />
          </Button>
        )}
      </View>
    </View>
  );
}

function Choices({ colors, choice, onChoice }: Props) {
  const { formattingBar } = useTheme();
  return (
    <View
      role="group"
      aria-label={ink('inkColorAndWidth')}
      style={[styles.choices, { backgroundColor: formattingBar.backgroundColor }]}
    >
      <View role="radiogroup" aria-label={ink('inkColors')} style={styles.row}>
        {colors.map((color) => (
          <View key={color} style={[styles.cell, { width: `${200 / colors.length}%` }]}>
            <Swatch
              color={color}
              isOutlined
              isMarked={color === choice.color}
              onPress={() => onChoice({ ...choice, color })}
            />
          </View>
        ))}
      </View>
      <View role="radiogroup" aria-label={ink('inkWidths')} style={styles.row}>
        {dotSizes.map((size, i) => (
          <View key={size} style={[styles.cell, { width: `${100 / dotSizes.length}%` }]}>
            <Button
              role="radio"
              label={ink('inkWidth', { SIZE: i + 1 })}
              isOn={i === choice.size}
              onPress={() => onChoice({ ...choice, size: i })}
            >
              <Dot color={choice.color} size={size} />
            </Button>
          </View>
        ))}
      </View>
    </View>
  );
}

/** Its edge is seen in both themes, whatever the colour. */
const Dot = ({ color, size }: { color: string; size: number }) => {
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

/** As far as the tools of a bar stand apart. */
const WIDEST = 56;

interface ButtonProps {
  role?: 'button' | 'radio';
  label: string;
  isOn?: boolean;
  isOpen?: boolean;
  disabled?: boolean;
  onPress(): void;
  children: ReactNode;
}
function Button({ role = 'button', label, isOn, isOpen, disabled, onPress, children }: ButtonProps) {
  const { formattingBar } = useTheme();
  return (
    <Pressable
      role={role}
      accessibilityLabel={label}
      aria-checked={isOn}
      aria-expanded={isOpen}
      disabled={disabled}
      onPress={onPress}
      style={[styles.button, (isOn || isOpen) && { backgroundColor: formattingBar.activeBackgroundColor }]}
    >
      {children}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', justifyContent: 'center', borderTopWidth: 1, padding: space.xs },
  tools: { flex: 1, flexDirection: 'row', justifyContent: 'space-around' },
  button: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: corners.button,
  },
  /** Over the sheet, which keeps its size. */
  choices: {
    position: 'absolute',
    start: 0,
    end: 0,
    bottom: '100%',
    alignItems: 'center',
    gap: space.lg,
    padding: space.lg,
    borderTopStartRadius: corners.panel,
    borderTopEndRadius: corners.panel,
    ...shadows.sheet,
  },
  row: { width: '100%', maxWidth: 420, flexDirection: 'row', flexWrap: 'wrap', rowGap: space.sm },
  cell: { alignItems: 'center' },
});
