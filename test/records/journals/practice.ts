import { readFileSync } from "node:fs";
import type { WorkspaceContentStore } from "@main/content/store/content-store";
import { WorkspaceContentService } from "@main/content/store/workspace-content-service";
import { createTripPlanDraftService } from "@main/records/journals/trip-plan-draft-service";
import { createZolCreationService } from "@main/records/journals/zol-creation-service";
import { createZolFlowService } from "@main/records/journals/zol-flow-service";
import { createZolOperationService } from "@main/records/journals/zol-operation-service";
import { openConnections, signIn } from "@test/support/hosted-connection";
import { startHostedService } from "@test/support/hosted-service";
import { tempDir } from "@test/support/sandbox";
import { vi } from "vitest";
import { openClient } from "../client/record-server";

/** Stands around each request to the service and each set-up of pages. */
export type Around = <Result>(call: () => Result | Promise<Result>) => Promise<Result>;

export type Practice = Awaited<ReturnType<typeof openPractice>>;
export type Host = ReturnType<Practice["start"]>;

/** The records of a travel practice at the real stand-in service, connected to the workspace "w". */
export async function openPractice({ isLocal = false } = {}) {
  const service = await startHostedService();
  const directory = tempDir("data");
  const folder = tempDir("pages");
  // A local connection uses the credential file through the client, while the other way signs in
  // through the hosted connections. Both store the result under the same directory for later
  // hosts.
  if (isLocal) await openClient({ directory }).connect("w", readFileSync(service.credentialFile, "utf8"));
  else await signIn(openConnections(directory).hosted, service, "w");

  /** One run of the host. Another one is the host after a restart. */
  function start(around: Around = async (call) => call()) {
    const { hosted, changed: hostedChanged } = openConnections(directory);
    const client = openClient({ directory, hosted });
    // A changed connection has to reach the client, which otherwise would go on with what it knew
    // of the previous one.
    hostedChanged.mockImplementation((id, { connection }) => {
      if (connection) client.invalidate(id);
    });

    // Each sign-in gets another store object.
    const stores = new Map<number, WorkspaceContentStore>();
    // Within one generation the same object is returned, so a spy set by a test is also met by the
    // services.
    async function storeOf(id: string): Promise<WorkspaceContentStore> {
      const generation = hosted.generation(id);
      const known = stores.get(generation);
      if (known) return known;
      const store = new WorkspaceContentService(id, folder);
      // The method is bound before it is replaced below. Without that, the replacement would call
      // itself.
      const provision = store.provisionRecordPages.bind(store);
      // Object.assign changes the store in place and returns it, so its other methods keep working
      // on the same state.
      const watched = Object.assign(store as WorkspaceContentStore, {
        provisionRecordPages: (...[model, record]: Parameters<typeof provision>) =>
          around(() => provision(model, record)),
      });
      stores.set(generation, watched);
      return watched;
    }

    const changed = vi.fn<(workspaceId: string) => void>();
    // The six client methods listed here are watched, and the rest are passed on as they are. The
    // client returned to the tests is the bare one, so what a test calls on it does not shift the
    // count of moments or waits.
    const options = {
      directory,
      storeOf,
      changed,
      client: {
        ...client,
        model: (id: string) => around(() => client.model(id)),
        record: (id: string, reference: unknown) => around(() => client.record(id, reference)),
        edit: (id: string, input: unknown) => around(() => client.edit(id, input)),
        operation: (id: string, input: unknown) => around(() => client.operation(id, input)),
        create: (id: string, input: unknown) => around(() => client.create(id, input)),
        createFlow: (id: string, input: unknown) => around(() => client.createFlow(id, input)),
      },
    };
    // The plan drafts are built on this same service, so their requests go through its journal
    // too.
    const operations = createZolOperationService(options);
    return {
      hosted,
      client,
      changed,
      storeOf,
      operations,
      creations: createZolCreationService(options),
      flows: createZolFlowService(options),
      planDrafts: createTripPlanDraftService(operations),
      // The store is looked up at each call, so after a new sign-in the pages come from the store
      // of that sign-in.
      pages: async () => (await (await storeOf("w")).snapshot()).pages,
    };
  }

  return { service, directory, start };
}
