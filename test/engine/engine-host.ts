/*
 * Prepares the ground for the engine tests: a scripted engine in a fresh home and, if wanted, a
 * running host around it. The order matters: the engine is configured first, the settings are
 * saved before the host starts, and the listener is in place before the workspace exists, so its
 * events are recorded from the beginning. All helpers read that one growing list.
 */
import { setOruExecutableOverride } from "@main/engine/lookup/oru-cli";
import { saveAppSettings } from "@main/settings/settings-store";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import type { AgentEvent, EventOfType } from "@shared/engine/events";
import { isBlockingUiRequest } from "@shared/engine/extension-ui";
import type { AppSettings } from "@shared/settings/default-settings";
import { installEngine } from "@test/support/engine";
import type { EngineScript } from "@test/support/engine-script";
import { startHost } from "@test/support/host";
import { freshHome, tempDir } from "@test/support/sandbox";
import { expect } from "vitest";

interface Setup {
  script?: EngineScript;
  kind?: AgentEngineKind;
  /**
   * Which engines get installed, whereas `kind` is the one whose path is configured.
   */
  kinds?: AgentEngineKind[];
  settings?: Partial<AppSettings>;
}

/** The stand-in engines in an empty home, one of them configured, and nothing left of an earlier lookup. */
export function configureEngine({ script, kind = "oru", kinds }: Setup = {}) {
  freshHome();
  const engine = installEngine(script, { kinds });
  setOruExecutableOverride(null);
  setOruExecutableOverride(engine.settings(kind).oruExecutablePath, kind);
  return engine;
}

/** A host with one workspace, and all the page has heard of its engines. */
export async function startEngineHost(setup: Setup = {}) {
  const engine = configureEngine(setup);
  // A test's own settings come last and may override `resumeLastSession`.
  await saveAppSettings({ resumeLastSession: false, ...setup.settings });
  const host = await startHost();
  const events: AgentEvent[] = [];
  host.bridge.onEvent((event) => events.push(event));
  const workspace = await host.bridge.workspace.create("Project", tempDir("project"));
  const heard = <Type extends AgentEvent["type"]>(type: Type) =>
    events.filter((event): event is EventOfType<Type> => event.type === type);

  return {
    ...host,
    engine,
    workspace,
    heard,
    // Cancellations arrive as the same type of event and are filtered out here, leaving the
    // questions that wait for an answer.
    dialogs: () => heard("extension_ui_request").filter(isBlockingUiRequest),
    // Counts from the start of the host, not from the previous call, so a second turn is awaited
    // with 2.
    turnsEnded: (count: number) => expect.poll(() => heard("agent_end")).toHaveLength(count),
  };
}
