/** "#" and a host after the address choose the service for this sign-in. */
export function extractEmailAndServiceHostFromInput(input: string): {
  email: string;
  serviceHost: string;
  serviceHostShort: string;
} {
  const at = input.indexOf('#');
  if (at < 0) return { email: input.trim(), serviceHost: '', serviceHostShort: '' };
  const serviceHostShort = input.slice(at + 1);
  return { email: input.slice(0, at).trim(), serviceHost: `https://${serviceHostShort}`, serviceHostShort };
}
