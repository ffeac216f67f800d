import type { SchemeRoute } from "@shared/shell/page-boot";

/** The browser knows no custom schemes, so `fetch` sends them to an address that the host answers. */
export function routeSchemes({ schemes, prefix }: SchemeRoute): void {
  const browserFetch = globalThis.fetch;
  globalThis.fetch = (input, init) => {
    const url = input instanceof Request ? input.url : String(input);
    if (!schemes.some((scheme) => url.startsWith(`${scheme}:`))) return browserFetch(input, init);
    const routed = prefix + encodeURIComponent(url);
    return browserFetch(input instanceof Request ? new Request(routed, input) : routed, init);
  };
}
