/** What the service is told of the device and of this app. */
import { QDRS_DEVICE_ID_LEN_MAX } from '../../protocol/service/limits';
import { host, isAndroid } from '../base/host';

export function getDeviceDescription(): string {
  const { brand, model, name } = host().device;
  if (isAndroid()) return `Android-${brand}-${model}`;
  // biome-ignore lint/suspicious/noControlCharactersInRegex: the service refuses them
  return (name.trim() || model).slice(0, QDRS_DEVICE_ID_LEN_MAX).replace(/[\x00-\x1f\x7f-\x9f]/g, '');
}
export function getDeviceId(): string {
  const { uniqueId } = host().device;
  return isAndroid() ? uniqueId.replaceAll('-', '') : uniqueId.toUpperCase().slice(0, QDRS_DEVICE_ID_LEN_MAX);
}
export const getClientVersion = (): string => host().device.version;
/** Sent with requests for sign-in. */
export const userAgentString = async (): Promise<string> =>
  `Quilldex ${isAndroid() ? 'Android' : 'iOS'}/${getClientVersion()}`;

/** Who joined later has known no other client. */
export const getClientGeneralAvailabilityDate = (): number => new Date(2021, 1, 1).getTime();
