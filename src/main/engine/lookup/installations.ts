import { AGENT_ENGINE_KINDS } from "@shared/engine/engine-kind";
import type { OruInstallation } from "@shared/engine/oru-status";
import { INSTALLATION_CACHE_TTL_MS } from "../limits";
import { resolveOruBinary } from "./oru-binary-resolution";
import { RESOLUTION_DEPS } from "./resolution-deps";

let cache: { installations: OruInstallation[]; at: number } | undefined;

async function searchInstallations(): Promise<OruInstallation[]> {
  const searches = AGENT_ENGINE_KINDS.map(async (kind) => ({
    kind,
    ...(await resolveOruBinary(RESOLUTION_DEPS, null, kind)),
  }));
  const installations: OruInstallation[] = [];
  for (const { kind, found, script, source } of await Promise.all(searches)) {
    const isListed = installations.some(({ path }) => path.toLowerCase() === script.toLowerCase());
    if (found && !isListed) installations.push({ kind, path: script, source });
  }
  return installations;
}

/** What is installed, for the settings to offer. It never changes what a start uses. */
export async function detectOruInstallations(force = false): Promise<OruInstallation[]> {
  if (force || !cache || Date.now() - cache.at >= INSTALLATION_CACHE_TTL_MS) {
    cache = { installations: await searchInstallations(), at: Date.now() };
  }
  return structuredClone(cache.installations);
}
