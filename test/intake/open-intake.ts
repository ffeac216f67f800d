/*
 * Runs the real intake service on a temporary data directory, with a registry, a records client
 * and, if asked for, a hosted service signed in beforehand. What must outlast a restart is made
 * once by `openIntake`; `start` builds a host on top of it, so stopping one and starting another
 * plays a restart. Filing in a content store, saving a record's document and asking the batch
 * store all pass through `around`, where a test can count, hold or break a step. `settled` and
 * `decide` then stand in for the waiting and deciding user.
 */
import { WorkspaceContentRegistry } from "@main/content/registry/workspace-content-registry";
import type { WorkspaceContentStore } from "@main/content/store/content-store";
import { createFileIntakeService } from "@main/intake/file-intake-service";
import { createStoreClient } from "@main/intake/store/store-client";
import type { IntakeDestination } from "@shared/intake/file-intake";
import type { IntakeBatch, IntakeItem } from "@shared/intake/intake-batch";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { openConnections, signIn } from "@test/support/hosted-connection";
import { startHostedService } from "@test/support/hosted-service";
import { tempDir } from "@test/support/sandbox";
import { expect, onTestFinished, vi } from "vitest";
import { openClient } from "../records/client/record-server";
import type { Around } from "../records/journals/practice";

/**
 * Whatever a test passes here replaces the default service of that name, `storeAt` excepted.
 */
type IntakeOptions = Partial<Parameters<typeof createFileIntakeService>[0]>;

export const HOME: IntakeDestination = { kind: "private", pageId: "home", title: "Home" };

export const upload = (name: string, bytes: string | Buffer) => ({
  name,
  contentBase64: Buffer.from(bytes as string).toString("base64"),
});

/** The workspace "w": a folder, or one of the stand-in service. */
export async function openIntake({
  isHosted = false,
  ...services
}: IntakeOptions & { isHosted?: boolean } = {}) {
  const directory = tempDir("data");
  const projects = [{ id: "w", name: "w", path: tempDir() } as WorkspaceRecord];
  const service = isHosted ? await startHostedService() : undefined;
  // Signs in through connections of its own. No later `start` signs in again, so each relies on
  // what this leaves in the directory.
  if (service) await signIn(openConnections(directory).hosted, service, "w");

  /** One run of the host. Another one is the host after a restart. `around` stands around each step of its work. */
  function start(around: Around = async (call) => call()) {
    const { hosted, changed: hostedChanged } = openConnections(directory);
    const records = openClient({ directory, hosted });
    // A changed connection can mean other records, so what the client holds for that workspace is
    // dropped.
    hostedChanged.mockImplementation((id, { connection }) => {
      if (connection) records.invalidate(id);
    });
    const registry = new WorkspaceContentRegistry(directory, () => projects);
    registry.configureHosted(hosted, () => "w");
    // Bound before `registry.store` is replaced below; otherwise the replacement would call
    // itself.
    const storeOf = registry.store.bind(registry);
    // The registry can hand out the same store again. Without this set its `fileIntake` would be
    // wrapped once more each time, and one filing would pass `around` as several steps.
    const watched = new WeakSet<WorkspaceContentStore>();
    registry.store = async (...args) => {
      const store = await storeOf(...args);
      if (watched.has(store)) return store;
      watched.add(store);
      const fileIntake = store.fileIntake.bind(store);
      return Object.assign(store, {
        fileIntake: (...input: Parameters<typeof fileIntake>) => around(() => fileIntake(...input)),
      });
    };
    // The first host initializes the folder. One that starts later on the same directory finds
    // that done and leaves it.
    if (!isHosted && !registry.get("w").snapshot().initialized)
      registry.get("w").command({ type: "initialize", starter: "blank" });

    const changed = vi.fn<(workspaceId: string, saved: boolean) => void>();
    const stores = createStoreClient();
    const intake = createFileIntakeService({
      directory,
      registry,
      records: { ...records, saveDocument: (id, request) => around(() => records.saveDocument(id, request)) },
      changed,
      suggest: async () => null,
      ...services,
      // Stands after `...services`, so each question to the batch store goes through `around`
      // whatever the test passes.
      storeAt: (file) => {
        const ask = stores.storeAt(file);
        return (name, ...args) => around(() => ask(name, ...args));
      },
    });
    const stop = () => {
      intake.close();
      stores.close();
      registry.close();
    };
    // A test that stops a host itself has this run a second time at its end, so the three `close`
    // calls must bear repetition.
    onTestFinished(stop);

    /** As soon as the analysis is over, or has stopped. On a busy machine, a scan alone can take most of a minute. */
    async function settled(id: string): Promise<IntakeBatch> {
      await expect
        .poll(async () => (await intake.read("w", id)).active, { timeout: 110_000, interval: 100 })
        .toBe(false);
      return intake.read("w", id);
    }
    /** The user's decisions: the same for every document. */
    async function decide({ id, revision, items }: IntakeBatch, decision: Partial<IntakeItem>) {
      const edits = items.map((item) => {
        // The decision overrides the item, and then just the fields that a user can decide are
        // picked. Status, text and the rest of the item stay out of the review.
        const { id: itemId, name, category, destination, links, skipped, reuse } = { ...item, ...decision };
        return { id: itemId, name, category, destination, links, skipped, reuse };
      });
      // The revision is that of the batch passed in, so it should be the batch as last answered by
      // the service.
      return intake.review("w", { id, revision, items: edits });
    }
    return { intake, registry, records, hosted, changed, settled, decide, stop };
  }

  return { service, directory, projects, start };
}
