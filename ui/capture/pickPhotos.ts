import type { ImagePickerOptions, PickedImage } from '../../host/types';
import { leaveForDeviceScreen } from '../base/deviceScreen';
import { hideSpinner, host, showSpinner } from '../kit';

/**
 * None when the person thinks better of it. `hold` is called as soon as photos are chosen, and gives back what to call once
 * they are read.
 */
export async function pickPhotos(
  options: ImagePickerOptions,
  hold?: () => () => void,
): Promise<PickedImage[]> {
  let end = () => {};
  const onChosen = () => {
    const letGo = hold?.();
    showSpinner();
    end = () => {
      letGo?.();
      hideSpinner();
    };
  };
  leaveForDeviceScreen();
  try {
    return (await host().imagePicker.openPicker({ ...options, onChosen })) ?? [];
  } finally {
    end();
  }
}
