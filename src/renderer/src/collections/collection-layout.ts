import { readLocal, writeLocal } from "@renderer/util/local-storage";
import type { ZolModel } from "@shared/records/zol-model";
import { create } from "zustand";

export type CollectionLayout = "table" | "cards";

/** The choices made since the window opened, which also hold where the storage refuses them. */
const useChoices = create<Record<string, CollectionLayout>>(() => ({}));

/** How the user likes to see the records of an entity, on this device. A newer model keeps it. */
export function useCollectionLayout(
  workspaceId: string,
  model: Pick<ZolModel, "authorityId" | "workspaceId">,
  entityKey: string,
) {
  const scope = [workspaceId, model.authorityId, model.workspaceId, entityKey];
  const key = `oru-desktop:collection-layout:${JSON.stringify(scope)}`;
  const chosen = useChoices((choices) => choices[key]);
  const layout = chosen ?? (readLocal(key) === "cards" ? "cards" : "table");

  function setLayout(next: CollectionLayout) {
    useChoices.setState({ [key]: next });
    writeLocal(key, next);
  }

  return [layout, setLayout] as const;
}
