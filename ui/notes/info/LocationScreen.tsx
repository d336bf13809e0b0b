/*
 * Lets the user set, move or remove the place of a note on a world map. The place comes in through
 * the navigation parameters and is kept as `pin` while the screen is open; each change goes
 * straight back through the setLocation parameter, so closing the screen saves nothing further. A
 * new place can come from a tap, a drag or the device's own location, and all three pass through
 * `put`.
 */
import { LocateFixed } from 'lucide-react-native';
import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { useToastsHere } from '../../account/settings/useToastsHere';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { textsOf } from '../../i18n';
import {
  corners,
  DoneButton,
  HalcyonText,
  host,
  icon,
  looks,
  shadows,
  showToast,
  space,
  ToastPresenter,
  useNavigation,
  useSafeAreaInsets,
  useTheme,
  useWork,
} from '../../kit';
import type { Point } from './map/projection';
import { WorldMap } from './map/WorldMap';

const logger = createLogger('ui');
const text = textsOf('NoteEditor');
const LocateIcon = icon(LocateFixed);

export interface LocationParams {
  latitude?: number | null;
  longitude?: number | null;
  /** Null removes the place from the note. */
  setLocation(place: Point | null): void;
}

/** To the service, 0 means that no place is set. */
const besideZero = (degrees: number): number => degrees || 0.000001;

/**
 * Answers with null whether the permission is refused, the request fails or no position is found;
 * the reason goes only to the log.
 */
async function placeOfDevice(): Promise<Point | null> {
  const { permissions, geolocation } = host();
  try {
    const status = await permissions.request('location');
    if (status !== 'granted') throw new Error(`The location is ${status}`);
    // The await matters: without it a rejected promise would leave the function past the catch.
    return await geolocation.getCurrentPosition({
      enableHighAccuracy: true,
      timeout: 15_000,
      maximumAge: 100_000,
    });
  } catch (error) {
    logger.warn('The device doesn’t tell where it is', toError(error));
    return null;
  }
}

/** Where the note belongs. Each step is saved at once. */
export const LocationScreen: Screen = () => {
  const navigation = useNavigation<'NoteInfoLocationScreen'>();
  useBar({
    title: text('noteInfoLocation'),
    leading: 'none',
    buttons: <DoneButton onPress={() => navigation.pop()} />,
  });
  const { actionMenu, errorColor, selectionColor } = useTheme();
  const { bottom } = useSafeAreaInsets();
  const hasToasts = useToastsHere();
  const [latitude, longitude] = [navigation.getParam('latitude'), navigation.getParam('longitude')];
  // The parameters only give the first value. A coordinate of 0 counts as no place, as it does for
  // the service.
  const [pin, setPin] = useState<Point | undefined>(
    latitude && longitude ? { latitude, longitude } : undefined,
  );
  // Says where the map begins, apart from the pin: a tap or a drag leaves it alone, because a
  // changed region changes the map's key and would start the map anew under the user's hand.
  const [region, setRegion] = useState(pin);

  const put = (at: Point) => {
    // Keeps a point on the equator or the zero meridian from counting as unset: latitude 0 and
    // longitude 32.5 are saved as 0.000001 and 32.5.
    const place = { latitude: besideZero(at.latitude), longitude: besideZero(at.longitude) };
    setPin(place);
    navigation.getParam('setLocation')?.(place);
  };
  // The region stays, so the map isn't started anew when the pin goes.
  const removePin = () => {
    setPin(undefined);
    navigation.getParam('setLocation')?.(null);
  };
  const [putHere, isLooking] = useWork(async () => {
    const here = await placeOfDevice();
    if (!here) return showToast({ data: text('noteInfoLocationUnavailable'), position: 'bottom' });
    // Moves the map to the device's place by giving it a new key. The region takes the raw
    // coordinates, the pin those adjusted by `put`.
    setRegion(here);
    put(here);
  });
  // A tap sets a pin only while there is none; after that the pin has to be dragged or removed, so
  // a stray tap doesn't move it.
  return (
    <ToastPresenter enabled={hasToasts}>
      <WorldMap
        // A new region is shown from the beginning.
        key={region && `${region.latitude} ${region.longitude}`}
        region={region}
        pin={pin}
        onPress={(at) => pin || put(at)}
        onDragEnd={put}
      />
      {pin ? (
        <Pressable
          role="button"
          onPress={removePin}
          style={[styles.remove, { backgroundColor: actionMenu.backgroundColor, bottom: bottom + space.xl }]}
        >
          <HalcyonText style={[looks.name, { color: errorColor }]}>{text('noteInfoRemovePin')}</HalcyonText>
        </Pressable>
      ) : (
        <>
          <View style={styles.hint}>
            <HalcyonText style={[looks.body, styles.words, { backgroundColor: actionMenu.backgroundColor }]}>
              {text('noteInfoTapToSetPin')}
            </HalcyonText>
          </View>
          <Pressable
            role="button"
            accessibilityLabel={text('noteInfoMyLocation')}
            disabled={isLooking}
            onPress={putHere}
            style={[
              styles.here,
              { backgroundColor: actionMenu.backgroundColor, bottom: bottom + space.xl },
              isLooking && styles.looking,
            ]}
          >
            <LocateIcon color={selectionColor} />
          </Pressable>
        </>
      )}
    </ToastPresenter>
  );
};

/**
 * The hint lies over the map and takes no touches, so a tap on it still reaches the map.
 */
const styles = StyleSheet.create({
  hint: {
    position: 'absolute',
    start: space.lg,
    end: space.lg,
    top: 68,
    alignItems: 'center',
    pointerEvents: 'none',
  },
  words: {
    paddingVertical: space.sm,
    paddingHorizontal: space.lg,
    borderRadius: corners.card,
    ...shadows.low,
  },
  here: {
    position: 'absolute',
    end: space.lg,
    width: 48,
    height: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: corners.round,
    ...shadows.low,
  },
  looking: { opacity: 0.5 },
  remove: {
    position: 'absolute',
    alignSelf: 'center',
    minHeight: 48,
    justifyContent: 'center',
    paddingHorizontal: space.xl,
    borderRadius: corners.round,
    ...shadows.low,
  },
});
