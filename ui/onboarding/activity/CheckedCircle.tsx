import { View } from 'react-native';
import { CheckIcon } from '../../kit';

interface Props {
  checkColor: string;
  circleColor: string;
  borderColor?: string;
  size?: number;
}
export const CheckedCircle = ({ checkColor, circleColor, borderColor = circleColor, size = 18 }: Props) => (
  <View
    style={{
      width: size,
      height: size,
      borderWidth: 1,
      borderRadius: size / 2,
      borderColor,
      backgroundColor: circleColor,
      alignItems: 'center',
      justifyContent: 'center',
    }}
  >
    <CheckIcon size={10} color={checkColor} />
  </View>
);
