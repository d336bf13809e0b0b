/*
 * Opens the device's image picker and shows a spinner from the moment of choosing until the images
 * arrive or the picker fails.
 */
import type { ImagePickerOptions, PickedImage } from '../../../host/types';
import { leaveForDeviceScreen } from '../../base/deviceScreen';
import { hideSpinner, host, showSpinner } from '../../kit';

/** None when the person thinks better of it. */
export async function pickPhotos(options: ImagePickerOptions): Promise<PickedImage[]> {
  let end = () => {};
  const onChosen = () => {
    options.onChosen?.();
    showSpinner();
    end = hideSpinner;
  };
  leaveForDeviceScreen();
  try {
    return (await host().imagePicker.openPicker({ ...options, onChosen })) ?? [];
  } finally {
    // Still the empty function if nothing was chosen.
    end();
  }
}
