/*
 * Loads the built preload script once and returns a function that wraps it with the boot data for
 * one role.
 */
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { OUT_DIR } from "@main/util/installation";
import type { Boot } from "@shared/shell/page-boot";

type InjectedScript = (boot: Boot) => string;

export async function loadInjectedScript(): Promise<InjectedScript> {
  const source = await readFile(join(OUT_DIR, "preload", "index.js"), "utf8");
  // The line break after the source keeps a line comment at its end from swallowing the closing
  // brackets.
  return (boot) => `((ORU_BOOT) => {\n${source}\n})(${JSON.stringify(boot)});`;
}
