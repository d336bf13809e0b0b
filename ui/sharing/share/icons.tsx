import { UserRoundPlus } from 'lucide-react-native';
import { icon } from '../../kit';

export const PersonAddIcon = icon(UserRoundPlus);
