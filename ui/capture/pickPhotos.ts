import type { ImagePickerOptions, PickedImage } from '../../host/types';
import { leaveForDeviceScreen } from '../base/deviceScreen';
import { hideSpinner, host, showSpinner } from '../kit';

/** None when the person thinks better of it. `hold` is told while the chosen photos are being read. */
export async function pickPhotos(
  options: ImagePickerOptions,
  hold?: (isReading: boolean) => void,
): Promise<PickedImage[]> {
  let isReading = false;
  const onChosen = () => {
    isReading = true;
    hold?.(true);
    showSpinner();
  };
  leaveForDeviceScreen();
  try {
    return (await host().imagePicker.openPicker({ ...options, onChosen })) ?? [];
  } finally {
    if (isReading) {
      hold?.(false);
      hideSpinner();
    }
  }
}
