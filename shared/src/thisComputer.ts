/** How an address names this computer: `localhost` and what lies below it, 127.0.0.0/8, and the like of IPv6. */
const LOOPBACK =
  /^(?:127\.[\d.]+|0\.0\.0\.0|(?:.*\.)?localhost\.?|\[::(?:1|ffff:7f[\da-f]{2}:[\da-f]{1,4})?\])$/;

/** True when a URL's host name leads to this computer and no other. */
export const isThisComputer = (hostname: string): boolean => LOOPBACK.test(hostname);

/**
 * True when the Host header of a request names this computer. A page on the internet may give its own name the
 * address 127.0.0.1, and then counts as the same site as whatever answers it.
 */
export function isMeantForThisComputer(host: string | undefined): boolean {
  try {
    return isThisComputer(new URL(`http://${host}`).hostname);
  } catch {
    return false;
  }
}
