import { HalcyonText } from '../text';
import { fonts } from '../theme';
import { useTheme } from '../theme/ThemeProvider';

/** Where names go in the text of a toast. */
export const VariableLengthToastPlaceholder = {
  // biome-ignore lint/suspicious/noTemplateCurlyInString: the placeholder itself
  PrimaryLabel: '${PRIMARY_LABEL}',
  // biome-ignore lint/suspicious/noTemplateCurlyInString: the placeholder itself
  SecondaryLabel: '${SECONDARY_LABEL}',
} as const;

interface Props {
  toastTextWithPlaceholders: string;
  entityLabelPrimary?: string;
  entityLabelSecondary?: string;
}
/** A text that names one or two things in bold, on two lines at most. */
export function VariableLengthToastContent({
  toastTextWithPlaceholders,
  entityLabelPrimary,
  entityLabelSecondary,
}: Props) {
  const { color } = useTheme().toast;
  // Every second piece is a placeholder.
  const pieces = toastTextWithPlaceholders.split(/(\$\{\w+\})/);
  return (
    <HalcyonText numberOfLines={2} style={{ fontSize: 15, color }}>
      {pieces.map((piece, place) =>
        place % 2 ? (
          // biome-ignore lint/suspicious/noArrayIndexKey: pieces of one text
          <HalcyonText key={place} style={fonts.main.bold}>
            {piece === VariableLengthToastPlaceholder.PrimaryLabel
              ? entityLabelPrimary
              : entityLabelSecondary}
          </HalcyonText>
        ) : (
          piece
        ),
      )}
    </HalcyonText>
  );
}
