/*
 * Prepares an application whose workspace is connected to a hosted service on this machine, for
 * tests of the data model. The service and its credential file come first, then the application,
 * then the connection made from within the page. The returned object adds two ways in: proposals
 * sent straight to the service, past the window, and the steps that open the model's settings.
 */
import { readFileSync } from "node:fs";
import { delimiter } from "node:path";
import { localExchange } from "@main/records/client/local-exchange";
import type { SchemaInput } from "@shared/records/schema-proposals";
import { launchApp } from "@test/support/app";
import { startHostedService } from "@test/support/hosted-service";
import { startKeyring } from "@test/support/keyring";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";

/**
 * The backfill makes one pet from each traveler: it copies the traveler's name and puts the
 * traveler's own id into `owner_id`, so that every copied pet refers to its source.
 */
export const PETS = {
  title: "Pets",
  rationale: "Some of them travel.",
  entities: [{ key: "pet", label: "Pet" }],
  fields: [
    { entity: "pet", key: "name", label: "Name", type: "text" },
    { entity: "pet", key: "owner_id", label: "Owner", type: "ref", target: "traveler" },
  ],
  backfills: [
    {
      sourceEntity: "traveler",
      targetEntity: "pet",
      fields: { name: { sourceField: "name" }, owner_id: { sourceId: true } },
    },
  ],
};

/** The settings of a workspace whose records come from a server on this machine, which lets its model grow. */
export async function openModel(settings: Record<string, unknown> = {}) {
  const service = await startHostedService();
  const bin = tempDir("bin");
  // Answers a file choice with the credential file's path, so no dialog has to be operated.
  standInProgram(bin, "zenity", { stdout: service.credentialFile });
  const app = await launchApp({
    workspace: tempDir("harbour"),
    settings,
    env: { ...(await startKeyring()), PATH: bin + delimiter + process.env.PATH },
  });
  const { page } = app;
  await page.locator("[data-sidebar]").getByText("harbour").waitFor();
  // Needs the active workspace, hence the wait for its name above. A refused connection is thrown,
  // so that no test goes on unconnected.
  await page.evaluate(async () => {
    const workspace = await oruDesktop.workspace.getActive();
    const reply = await oruDesktop.zol.connect(workspace!.id);
    if (!reply.ok) throw new Error(reply.error);
  });

  // `propose` uses this credential with the service's local address in place of its `url`. The
  // caller's `changes` are spread last and so win over `PETS` and the base version.
  const credential = JSON.parse(readFileSync(service.credentialFile, "utf8"));
  return {
    ...app,
    service,
    /** As the assistant does. */
    propose: (changes: Partial<SchemaInput<"prepare">>) =>
      localExchange({ ...credential, url: service.localUrl }, "/schema/prepare", {
        requestId: crypto.randomUUID(),
        baseVersion: 1,
        ...PETS,
        ...changes,
      }),
    // Goes to Home first, so the shortcut is pressed from the same section wherever the test
    // stood.
    async openSettings() {
      await page.locator("[data-sidebar]").getByRole("button", { name: "Home", exact: true }).click();
      await page.keyboard.press("Control+Comma");
      await page.getByRole("button", { name: "Data model", exact: true }).click();
    },
  };
}
