/*
 * Draws a scrolling row with a button for each selected template and a last button that leads to
 * the rest. The templates come from a context, while the owner id comes from the parent. The two
 * kinds of button report differently: a template sends a microtemplate event that asks for its
 * preview, and the last one emits a bar item under the owner's id, like the other tools. While a
 * hint locks the bars, both the strip and its buttons are told to hold still.
 */
import { type ReactNode, useContext, useState } from 'react';
import { type GestureResponderEvent, Pressable, StyleSheet, View } from 'react-native';
import { textsOf } from '../../../i18n';
import {
  corners,
  fonts,
  HalcyonText,
  type IconComponent,
  OverflowIcon,
  space,
  TemplateIcon,
  TooltipKeyboardAnchor,
  TooltipLocation,
  TooltipPosition,
  useTheme,
} from '../../../kit';
import { MicrotemplateEventTypes, sendMicrotemplateEvent } from '../../../onboarding/microtemplates/events';
import { MicrotemplateKeyboardContext } from '../../../onboarding/microtemplates/MicrotemplateKeyboardProvider';
import { emitItem } from '../events';
import { touchOf } from '../FormattingBar';
import { singleObjectBarHeight } from '../heights';
import { FormattingBarItemKind } from '../kinds';
import { Strip } from '../Strip';
import { useInteractionLock } from '../useInteractionLock';

const text = textsOf('Microtemplates');
/**
 * Defined outside the component so that the anchor gets the same object on each render.
 */
const tooltipOffsets = { vertical: 0, horizontal: 15 };

/** Above the tools while the note is empty: the user's templates, and the way to all of them. */
export function MicrotemplateToolbar({ owner }: { owner: string }) {
  const { microtemplateToolbar } = useTheme();
  // The lock goes to the strip and to each button separately, because disabling the buttons alone
  // wouldn't tell the strip about it.
  const isLocked = useInteractionLock();
  // May be empty. The row then consists of the last button alone, whose label changes from 'more'
  // to 'viewTemplates', as there is nothing yet that it could show more of.
  const { selectedMicrotemplates } = useContext(MicrotemplateKeyboardContext);
  return (
    <View style={styles.bar}>
      <Strip backgroundColor={microtemplateToolbar.backgroundColor} isLocked={isLocked}>
        <TooltipKeyboardAnchor
          tooltipLocation={TooltipLocation.MicrotemplateToolbar}
          // The first template: the others go on beyond the window.
          position={TooltipPosition.TopLeft}
          offsets={tooltipOffsets}
        >
          <View style={styles.buttons}>
            {selectedMicrotemplates.map((template) => (
              <MicrotemplateToolbarButton
                key={template.id}
                icon={TemplateIcon}
                text={template.buttonText}
                disabled={isLocked}
                onPress={() =>
                  sendMicrotemplateEvent({
                    type: MicrotemplateEventTypes.SHOW_MICROTEMPLATE_PREVIEW,
                    payload: template,
                  })
                }
              />
            ))}
            <MicrotemplateToolbarButton
              icon={OverflowIcon}
              text={text(selectedMicrotemplates.length ? 'more' : 'viewTemplates')}
              iconOverrideColor={microtemplateToolbar.textColor}
              iconSelectedOverrideColor={microtemplateToolbar.selectedTextColor}
              disabled={isLocked}
              onPress={(event) =>
                emitItem(owner, { kind: FormattingBarItemKind.MicrotemplatePanel, touchX: touchOf(event) })
              }
            />
          </View>
        </TooltipKeyboardAnchor>
      </Strip>
    </View>
  );
}

/**
 * The override colours apply to the icon only; the label takes its colours from the theme in
 * either case.
 */
interface ButtonProps {
  text: string;
  icon?: IconComponent;
  iconSize?: { width: number; height: number };
  disabled?: boolean;
  iconOverrideColor?: string;
  iconSelectedOverrideColor?: string;
  /**
   * Gets the touch itself because the last button passes on where it was pressed, as touchX. The
   * template buttons ignore it.
   */
  onPress(touch: GestureResponderEvent): void;
  children?: ReactNode;
}
/**
 * Used for both kinds of button. Without overrides the icon has the theme's icon colours; the last
 * button passes the text colours instead, so that its icon matches its label.
 */
function MicrotemplateToolbarButton({
  text: title,
  icon: Icon,
  iconSize = { width: 15, height: 15 },
  disabled = false,
  iconOverrideColor,
  iconSelectedOverrideColor,
  onPress,
}: ButtonProps) {
  const { microtemplateToolbar } = useTheme();
  // Set by press in and press out rather than by the press itself, so the look also returns to
  // normal when the finger slides off and no press follows.
  const [isPressed, setPressed] = useState(false);
  // An override replaces the colour for its own state only. With just iconOverrideColor given, a
  // pressed button would still take selectedIconColor from the theme.
  const iconColor = isPressed
    ? (iconSelectedOverrideColor ?? microtemplateToolbar.selectedIconColor)
    : (iconOverrideColor ?? microtemplateToolbar.iconColor);
  // The icon takes a single size, so the larger side counts: the default of 15 by 15 gives 15, and
  // 12 by 20 would give 20. The label grows with the system's font size up to a factor of 1.3,
  // since the button's height is fixed.
  return (
    <Pressable
      role="button"
      disabled={disabled}
      onPressIn={() => setPressed(true)}
      onPressOut={() => setPressed(false)}
      onPress={onPress}
      style={[styles.button, { backgroundColor: microtemplateToolbar.buttonColor }]}
    >
      {Icon ? <Icon size={Math.max(iconSize.width, iconSize.height)} color={iconColor} /> : null}
      <HalcyonText
        look="body"
        maxFontSizeMultiplier={1.3}
        style={[
          isPressed ? fonts.main.bold : fonts.main.semiBold,
          { color: isPressed ? microtemplateToolbar.selectedTextColor : microtemplateToolbar.textColor },
        ]}
      >
        {title}
      </HalcyonText>
    </Pressable>
  );
}

/** Lets the usual four buttons fit on a phone. */
const buttonPadding = 10;

/**
 * The bar and the row inside it share one height, so the buttons, which are 44 high, are centred
 * in the whole bar.
 */
const styles = StyleSheet.create({
  bar: { height: singleObjectBarHeight },
  buttons: {
    height: singleObjectBarHeight,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    paddingHorizontal: space.lg,
  },
  button: {
    height: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    paddingHorizontal: buttonPadding,
    borderRadius: corners.thumbnail,
  },
});
