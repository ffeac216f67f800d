import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { IPC_CHANNELS } from "@shared/bridge/ipc-contracts";
import { startHost } from "@test/support/host";
import { expect, test } from "vitest";
import { ROOT } from "../scripts/project.mjs";

const read = (...path: string[]) => readFileSync(join(ROOT, ...path), "utf8");
const captured = (text: string, pattern: RegExp) => Array.from(text.matchAll(pattern), ([, name]) => name!);
const listed = (kind: string) => captured(read("UNBUILT.md"), new RegExp(`^- ${kind} \`(.+?)\``, "gm"));

test("exactly the listed channels have no handler, and each refuses in the same plain words", async () => {
  const { context, invoke, shell } = await startHost();
  const requests = Object.values(IPC_CHANNELS).flatMap(({ kind, name }) => (kind === "request" ? name : []));
  const unbuilt = listed("channel").flatMap((entry) => {
    const names = requests.filter((name) => name === entry || name.replace(/:.*/, ":*") === entry);
    expect(names, entry).not.toEqual([]);
    return names;
  });
  expect(context.unhandled().toSorted()).toEqual(unbuilt.toSorted());

  const stranger = shell.openPage({ url: "https://stranger.example/" });
  for (const name of unbuilt) {
    await expect(invoke(name, []), name).rejects.toThrow(/^This part of Morlex Oru is not built yet\.$/);
    await expect(stranger.invoke(name, []), name).rejects.toThrow("Unauthorized IPC sender");
  }
});

test("exactly the listed screens have a placeholder", () => {
  const placeholders = readdirSync(join(ROOT, "src/renderer/src"), { recursive: true, encoding: "utf8" })
    .filter((file) => /\.tsx?$/.test(file))
    .flatMap((file) => captured(read("src/renderer/src", file), /\bunbuilt(?:=|: )"(.+?)"/g));
  expect([...new Set(placeholders)].sort()).toEqual(listed("screen").sort());
});
