/*
 * Compares the request channels that the running host leaves without a handler with the two lists
 * below, then calls each of them from the app's page and from a foreign one. A listed channel that
 * gains a handler fails the test, as does an unlisted one without a handler.
 */
import { IPC_CHANNELS } from "@shared/bridge/ipc-contracts";
import { startHost } from "@test/support/host";
import { expect, test } from "vitest";

/** Whoever builds a handler strikes it from here. Nothing is ever added. */
const UNBUILT_AREAS = [
  "changes",
  "comms",
  "content",
  "copilot",
  "copilot-navigation",
  "groceries",
  "hosted",
  "intake",
  "journey",
  "mcp",
  "package",
  "schema",
  "skills",
  "typesafe",
  "voice",
  "zol",
];
/**
 * These are listed by full name because their areas, git and themes, are not in the list above.
 */
const UNBUILT_CHANNELS = [
  "git:commit-message-generate",
  "themes:export",
  "themes:gallery-image",
  "themes:gallery-list",
  "themes:import",
  "themes:install-from-url",
];

/**
 * The order of IPC_CHANNELS is kept, and the comparison below depends on it.
 */
const unbuilt = Object.values(IPC_CHANNELS)
  .filter(({ kind }) => kind === "request")
  .map(({ name }) => name)
  .filter((name) => UNBUILT_CHANNELS.includes(name) || UNBUILT_AREAS.includes(name.split(":")[0]!));

test("exactly the listed channels have no handler, and each refuses in the same plain words", async () => {
  const { context, invoke, shell } = await startHost();
  expect(context.unhandled()).toEqual(unbuilt);

  const stranger = shell.openPage({ url: "https://stranger.example/" });
  for (const name of unbuilt) {
    await expect(invoke(name, []), name).rejects.toThrow(/^This part of Morlex Oru is not built yet\.$/);
    // The sender is checked first, so a foreign page doesn't even learn that the channel is
    // unbuilt.
    await expect(stranger.invoke(name, []), name).rejects.toThrow("Unauthorized IPC sender");
  }
});
