import { View } from 'react-native';
import { fonts, HalcyonText } from '../../kit';

/** The size of the text in points; empty where the selection holds several. */
export function FontSizeDisplay({ fontsize }: { fontsize?: number }) {
  return (
    <View style={{ minWidth: 32, height: 32, alignItems: 'center', justifyContent: 'center' }}>
      {fontsize === undefined ? null : (
        <HalcyonText look="name" maxFontSizeMultiplier={1.3} style={fonts.main.semiBold}>
          {fontsize}
        </HalcyonText>
      )}
    </View>
  );
}
