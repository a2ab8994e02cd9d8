const number = /^(0|[1-9]\d?|1\d\d|2[0-4]\d|25[0-5])$/;

/** Returns whether the string is a valid address for a network printer: either an IPv4 address or a host name. */
export function isNetworkAddress(text: string): boolean {
  const parts = text.split('.');
  if (/^[\d.]*$/.test(text)) return parts.length === 4 && parts.every((part) => number.test(part));
  return parts.every((part) => /^[a-z\d]([a-z\d-]*[a-z\d])?$/i.test(part));
}
