import { View } from 'react-native';
import { CheckIcon, useIconScale } from '../../kit';

interface Props {
  checkColor: string;
  circleColor: string;
  borderColor?: string;
  size?: number;
}
export const CheckedCircle = ({ checkColor, circleColor, borderColor = circleColor, size = 18 }: Props) => {
  const side = size * useIconScale();
  return (
    <View
      style={{
        width: side,
        height: side,
        borderWidth: 1,
        borderRadius: side / 2,
        borderColor,
        backgroundColor: circleColor,
        alignItems: 'center',
        justifyContent: 'center',
      }}
    >
      <CheckIcon size={10} color={checkColor} />
    </View>
  );
};
