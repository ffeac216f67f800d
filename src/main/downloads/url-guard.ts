import { BlockList, isIPv4, isIPv6 } from "node:net";
import { t } from "@shared/i18n/translate";

const LOCAL_NAME = /^localhost$|\.(?:localhost|local)$/;

/** An IPv4-mapped IPv6 address is held against the IPv4 ranges. */
const blocked = new BlockList();
blocked.addSubnet("0.0.0.0", 8);
blocked.addSubnet("10.0.0.0", 8);
blocked.addSubnet("100.64.0.0", 10);
blocked.addSubnet("127.0.0.0", 8);
blocked.addSubnet("169.254.0.0", 16);
blocked.addSubnet("172.16.0.0", 12);
blocked.addSubnet("192.168.0.0", 16);
blocked.addAddress("::", "ipv6");
blocked.addAddress("::1", "ipv6");
blocked.addSubnet("fc00::", 7, "ipv6");
blocked.addSubnet("fe80::", 10, "ipv6");

/** Refuses all but https, and hosts that are written as this machine or its network. Names are not resolved. */
export function assertSafeThemeUrl({ protocol, hostname }: URL): void {
  if (protocol !== "https:") throw new Error(t("errors.theme.mustUseHttps", { protocol }));
  // The parser has already lowered the case and spelled out every short or numeric form of an address.
  const host = hostname.replace(/^\[|\]$|\.$/g, "");
  if (LOCAL_NAME.test(host)) throw new Error(t("errors.theme.hostBlockedLocal", { host }));
  if (isIPv4(host) && blocked.check(host)) throw new Error(t("errors.theme.hostBlockedIPv4", { host }));
  if (isIPv6(host) && blocked.check(host, "ipv6"))
    throw new Error(t("errors.theme.hostBlockedIPv6", { host }));
}
