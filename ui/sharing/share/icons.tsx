/*
 * Wraps two Lucide icons with the kit's `icon` for sharing.
 */
import { CircleMinus, UserRoundPlus } from 'lucide-react-native';
import { icon } from '../../kit';

export const PersonAddIcon = icon(UserRoundPlus);
export const RemoveIcon = icon(CircleMinus);
