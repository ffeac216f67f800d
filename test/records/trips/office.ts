import type { WorkspaceContentStore } from "@main/content/store/content-store";
import { createStore } from "@test/support/content-store";
import { connectRecords } from "@test/support/hosted-records";
import { vi } from "vitest";

/** A travel practice: its records at the stand-in service, and its pages in a store of this machine. */
export async function openOffice() {
  const connected = await connectRecords();
  const content = createStore("travel");
  let store: WorkspaceContentStore = content.store;
  const changed = vi.fn<(workspaceId: string) => void>();
  return {
    ...connected,
    ...content,
    changed,
    options: { client: connected.records, storeOf: () => store, changed },
    /** The workspace's id stands for another folder from now on. */
    switchStore() {
      store = createStore("travel").store;
      return store;
    },
  };
}
