import { useStaleGuard } from "@renderer/util/use-stale-guard";
import type { HostedCatalogEntry } from "@shared/hosted/hosted-workspace";
import type { ZolModel } from "@shared/records/zol-model";
import { mapWithConcurrency } from "@shared/util/concurrency";
import { useEffect, useEffectEvent, useState } from "react";
import { isUnconfirmed, needsModel } from "./picker-entries";

const MAX_READS = 4;

/** By workspace id: null when the read failed, absent while it is under way. */
type CatalogModels = Record<string, ZolModel | null>;

/** Null when it can't be read. */
async function readCatalog(): Promise<HostedCatalogEntry[] | null> {
  try {
    const reply = await oruDesktop.hosted.catalog();
    return reply.ok ? reply.value : null;
  } catch {
    return null;
  }
}

/** The hosted workspaces' connections, kept current; undefined until they have been read once. */
export function useHostedCatalog(onFailure: () => void): HostedCatalogEntry[] | undefined {
  const [catalog, setCatalog] = useState<HostedCatalogEntry[]>();
  const reportFailure = useEffectEvent(onFailure);

  useEffect(() => {
    async function load() {
      const entries = await readCatalog();
      if (entries) setCatalog(entries);
      else reportFailure();
    }
    void load();
    return oruDesktop.hosted.onChanged(load);
  }, []);

  return catalog;
}

/** Asks the service about the connections that nothing has used since the start; true until it has answered. */
export function useConnectionCheck(catalog: HostedCatalogEntry[]): boolean {
  const [checking, setChecking] = useState(true);
  const check = useEffectEvent(() =>
    mapWithConcurrency(
      catalog.filter(({ connection }) => isUnconfirmed(connection)),
      MAX_READS,
      ({ workspaceId }) => oruDesktop.hosted.status(workspaceId).catch(() => null),
    ),
  );
  useEffect(() => {
    void check().then(() => setChecking(false));
  }, []);
  return checking;
}

/** The models of the workspaces whose blueprint version the catalogue doesn't tell. */
export function useCatalogModels(catalog: HostedCatalogEntry[] | undefined): CatalogModels {
  const [models, setModels] = useState<CatalogModels>({});
  const guard = useStaleGuard();

  useEffect(() => {
    const isLatest = guard.begin();
    setModels({});
    const untold = catalog?.filter(({ connection }) => needsModel(connection)) ?? [];
    void mapWithConcurrency(untold, MAX_READS, async ({ workspaceId }) => {
      if (!isLatest()) return;
      const reply = await oruDesktop.zol.model(workspaceId).catch(() => null);
      if (isLatest()) setModels((known) => ({ ...known, [workspaceId]: reply?.ok ? reply.value : null }));
    });
  }, [catalog, guard]);

  return models;
}
