/*
 * Checks which entry of the agent menu stands for the saved path and engine, given the
 * installations found and whether the user is typing a path.
 */
import { agentSelection } from "@renderer/settings/agent-choice";
import type { EnginePreference } from "@shared/engine/engine-kind";
import type { OruInstallation } from "@shared/engine/oru-status";
import { expect, test } from "vitest";

const ORU = { kind: "oru", path: "/bin/oru" } as OruInstallation;
const QUON = { kind: "quon", path: "/bin/quon" } as OruInstallation;

// An installation is shown by its path only if both path and engine match one that was found. The
// default command counts as automatic in any case and with blanks around it, while typing turns an
// empty path into the custom entry.
test.each<[string, EnginePreference, OruInstallation[], boolean, string]>([
  [" ORU ", "auto", [ORU], false, "__auto__"],
  ["", "auto", [ORU], false, "__auto__"],
  ["", "auto", [ORU], true, "__custom__"],
  ["", "quon", [ORU], false, "__custom__"],
  ["/bin/oru", "oru", [ORU], true, "/bin/oru"],
  ["/bin/oru", "auto", [ORU], false, "__custom__"],
  ["/bin/oru", "oru", [], false, "__custom__"],
  ["quon", "quon", [ORU], false, "quon"],
  ["quon", "quon", [ORU, QUON], false, "__custom__"],
])(
  "path %j with engine %s among %j, typing %s, shows as %s",
  (oruExecutablePath, oruEngine, found, typing, shown) =>
    expect(agentSelection({ oruExecutablePath, oruEngine }, found, typing)).toBe(shown),
);
