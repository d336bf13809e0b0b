/*
 * Shows the font colours as one radio group: a row for no colour, then two rows of swatches. The
 * mark starts from the colour passed in and afterwards follows the paragraph context. A press only
 * emits an item for the owner, so the mark moves when a context with the new colour arrives.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { textsOf } from '../../i18n';
import { emitItem, useParagraphContext } from '../bars/events';
import { FontColorIcon } from '../bars/icons';
import { ColorPickerRow } from './ColorPickerRow';
import { NoColorRow } from './Swatch';

const text = textsOf('NoteEditor');

interface Props {
  owner: string;
  fontColors: readonly string[];
  currentFontColor: string | null;
}
export function ColorPanel({ owner, fontColors, currentFontColor }: Props) {
  const [marked, setMarked] = useState(currentFontColor);
  // An empty forecolor becomes null, which marks the automatic row. A record without a value
  // leaves the mark as it was.
  useParagraphContext(owner, ({ context }) => {
    if (context?.value) setMarked(context.value.forecolor || null);
  });
  // With an odd count the second row gets the extra colour: 7 colours give a half of 3, so rows of
  // 3 and 4.
  const half = Math.floor(fontColors.length / 2);
  return (
    <View role="radiogroup" aria-label={text('formattingPanelFontColor')}>
      <NoColorRow
        icon={FontColorIcon}
        title={text('colorPanelAuto')}
        isMarked={marked === null}
        onPress={() => emitItem(owner, { color: null })}
      />
      <ColorPickerRow owner={owner} colorPalette={fontColors.slice(0, half)} currentColor={marked} />
      <ColorPickerRow owner={owner} colorPalette={fontColors.slice(half)} currentColor={marked} />
    </View>
  );
}
