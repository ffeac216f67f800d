import type { OruDesktop } from "@shared/bridge/oru-desktop";
import { createAppStore } from "./create-app-store";
import { pageEnvironment } from "./page-environment";

// Looked up at each call, so that merely importing a component needs no host.
const bridge = new Proxy({} as OruDesktop, { get: (_, member) => Reflect.get(oruDesktop, member) });

/** Everything the page knows about the agent half of the window. */
export const useAppStore = createAppStore(bridge, pageEnvironment);
