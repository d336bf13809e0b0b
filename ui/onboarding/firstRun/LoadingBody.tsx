import { useState } from 'react';
import { useWindowDimensions, View } from 'react-native';
import { Film, useTheme } from '../../kit';
import { films } from './films';
import { useMoments } from './useMoments';

const MAX_WIDTH = 560;
/** The ground goes on beyond the film, which ends before a wide window does. */
const fadingSides = {
  maskImage: 'linear-gradient(to right, transparent, black 18%, black 82%, transparent)',
};

interface Props {
  nextHeaderStep(): void;
  advanceProgressBar(): void;
  onContinue(value: number): void;
}
/** The welcome: notes rise while the heading changes over them. */
export function LoadingBody({ nextHeaderStep, advanceProgressBar, onContinue }: Props) {
  const { name } = useTheme();
  const { width } = useWindowDimensions();
  const [isRising, setIsRising] = useState(false);
  useMoments([
    { at: 1500, run: () => setIsRising(true), goesOn: true },
    { at: 2500, run: advanceProgressBar, goesOn: true },
    { at: 3000, run: nextHeaderStep },
    { at: 6000, run: () => onContinue(0) },
  ]);
  if (!isRising) return null;
  return (
    <View style={{ flex: 1, alignItems: 'center', overflow: 'hidden' }}>
      <Film
        load={films.loadingDust[name]}
        isPlaying
        // In a low window its upper part is cut off, where there is little to see.
        style={{
          position: 'absolute',
          bottom: 0,
          width: Math.min(width, MAX_WIDTH),
          aspectRatio: 390 / 560,
          ...(width > MAX_WIDTH && fadingSides),
        }}
      />
    </View>
  );
}
