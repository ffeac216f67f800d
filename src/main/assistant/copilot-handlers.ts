/*
 * Connects the assistant's IPC calls to one CopilotService and to navigation and speech clients
 * that are looked up per caller. A sent message goes through the service to the reply function of
 * copilot-runner, and each snapshot the service publishes is broadcast. Navigation takes the other
 * way: the clients report an outcome, and the service records it in the same conversation. Both
 * share the service's busy state, which holds navigation back while a reply is being written.
 */
import type { IpcContext } from "@main/ipc/context";
import { loadAppSettings } from "@main/settings/settings-store";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { resourcePath } from "@main/util/installation";
import type { CopilotSetup } from "@shared/assistant/copilot";
import { t } from "@shared/i18n/translate";
import { createCopilotReply } from "./copilot-runner";
import { CopilotService } from "./copilot-service";
import { copilotModelSettings } from "./copilot-setup";
import { modelCredentials } from "./model-credentials";
import { createNavigationClients, type NavigationServices } from "./navigation-clients";
import { type AgentAccess, checkSetup, turnOptions } from "./turn-options";

/** Returns what a quit needs: whether a reply is being written, and what ends the assistant's work. */
export function registerCopilotHandlers(
  { handle, broadcast }: IpcContext,
  { content, records, ...access }: AgentAccess & NavigationServices,
): { isAnswering(): boolean; stop(): void } {
  const service = new CopilotService(
    getGuiDataPath("sefa-conversation.json"),
    createCopilotReply(turnOptions(access), resourcePath("sefa-policy.js")),
    (snapshot) => broadcast("copilot:changed", snapshot),
    async () => (await checkSetup()).error,
  );
  // recordNavigation throws while a turn is active or the stored conversation can't be read, and
  // that error goes back into the client that reported the outcome.
  const clients = createNavigationClients({ content, records }, (text, label, outcome) =>
    service.recordNavigation(text, t(`sefa.navigation.${outcome}`, { destination: label })),
  );

  handle("copilot:get", () => service.get());
  handle("copilot:setup", async (): Promise<CopilotSetup> => {
    const credentials = await modelCredentials.refresh(copilotModelSettings(await loadAppSettings()));
    const { error } = await checkSetup();
    // A fault of the engine hides a missing key: with error "runtime" and credentials.sefa
    // "missing" the page hears "runtime", and "authentication" only once the engine has no error.
    return { error: error ?? (credentials.sefa === "missing" ? "authentication" : null), credentials };
  });
  handle("copilot:send", (input) => service.send(input));
  handle("copilot:stop", () => service.stop());
  handle("copilot:remember", (text) => service.remember(text));
  handle("copilot:forget", (id) => service.forget(id));
  handle("copilot:clear", () => service.clear());
  handle("copilot:damaged-file", () => service.damagedFile());
  handle("copilot:set-aside", () => service.setAside());

  const handleNavigation: typeof handle = (name, handler) =>
    handle(name, handler, "Unauthorized navigation sender");
  handleNavigation("copilot-navigation:status", (caller) => ({
    typesafe: Boolean(process.env.TYPESAFE_API_KEY),
    speech: clients.of(caller).speech.provider,
  }));
  handleNavigation("copilot-navigation:resolve", (request, caller) => {
    const { navigation } = clients.of(caller);
    // Refused this early because recordNavigation would throw in the middle of a turn.
    if (service.isBusy) throw new Error("Copilot busy");
    return navigation.resolve(request);
  });
  handleNavigation("copilot-navigation:commit", (token, caller) =>
    clients.of(caller).navigation.commit(token),
  );
  handleNavigation("copilot-navigation:finish", (token, outcome, caller) =>
    clients.of(caller).navigation.finish(token, outcome),
  );
  handleNavigation("copilot-navigation:cancel", (id, caller) => {
    const { navigation, speech } = clients.of(caller);
    navigation.cancel(id);
    // CopilotSpeech ignores an id other than that of its running recording, so one id can be
    // offered to both.
    speech.cancel(id);
  });
  handleNavigation("copilot-navigation:transcribe", (audio, caller) =>
    clients.of(caller).speech.transcribe(audio),
  );

  return {
    isAnswering: () => service.isBusy,
    stop() {
      // Only aborts the running reply; nothing here waits for the engine to end.
      service.shutdown();
      clients.stop();
    },
  };
}
