import { next } from '../../base/onboardingFlow';
import {
  OrbletAnchor,
  OrbletLocation,
  ReminderIcon,
  ReminderSetIcon,
  TooltipAnchor,
  TooltipLocation,
  TooltipPosition,
  useTheme,
} from '../../kit';

interface Props {
  /** The note has a reminder. */
  showFilledReminderIcon?: boolean;
  /** The row's own tint, as when it is disabled. */
  fill?: string;
}
/** The icon at which a tour shows people how to be reminded. */
export function ReminderImageWithTooltip({ showFilledReminderIcon = false, fill }: Props) {
  const { imageTintColor } = useTheme().actionMenu;
  const Icon = showFilledReminderIcon ? ReminderSetIcon : ReminderIcon;
  return (
    <OrbletAnchor orbletLocation={OrbletLocation.EditorActionSheetReminder} onPressOutside={next}>
      <TooltipAnchor
        tooltipLocation={TooltipLocation.EditorActionSheetReminder}
        position={TooltipPosition.TopLeft}
        offsets={{ horizontal: 7, vertical: 0 }}
      >
        <Icon color={fill ?? imageTintColor} />
      </TooltipAnchor>
    </OrbletAnchor>
  );
}
