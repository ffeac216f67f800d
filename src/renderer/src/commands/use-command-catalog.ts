/*
 * Joins the engine's commands with those that the application carries out itself, and searches and
 * groups them for display. BUILTINS is a fixed table whose actions read the store when they run;
 * the catalog hook leaves out entries that don't fit the present situation and translates the
 * rest. Its allCommands are meant to go on to useCommandMatches, while its builtins let the caller
 * find the action behind a chosen command.
 */
import { useEngineLabel } from "@renderer/engine/use-engine-label";
import { useAppStore } from "@renderer/store/app-store";
import { engineErrorText, systemLine } from "@renderer/store/chat/system-lines";
import { formatIpcError } from "@renderer/util/ipc-error";
import { type GroupedCommands, groupCommands } from "@shared/commands/command-groups";
import { filterCommands } from "@shared/commands/command-search";
import { type CommandEntry, type GuiCommand, withGuiCommands } from "@shared/commands/oru-command";
import { type TextKey, t } from "@shared/i18n/translate";
import { useMemo } from "react";
import { useTranslation } from "react-i18next";

/**
 * The conditions that a builtin can ask for by name. A new one must also be filled in by
 * useCommandCatalog, or it won't compile.
 */
interface Situation {
  canClone: boolean;
  inLinkedTask: boolean;
}

interface Builtin {
  name: string;
  descriptionKey: TextKey;
  run(): unknown;
  /**
   * Without it, the command is offered in every situation.
   */
  needs?: keyof Situation;
}

const store = useAppStore.getState;

/** The palette also opens over other views, where the line would be out of sight. */
function tellInChat(error: unknown): void {
  // The view is changed before the line is added, so that the user is already in the chat where
  // the message appears.
  store().setCurrentView("chat");
  store().addMessage(systemLine(engineErrorText(formatIpcError(error))));
}

/** A running engine tells of it in the chat by itself. */
function compact() {
  if (store().oruStatus === "running") return store().compactContext();
  // This is the t imported for use outside components; the hooks further down have their own t,
  // which shadows it.
  tellInChat(new Error(t("errors.oru.processNotRunning")));
}

const BUILTINS: Builtin[] = [
  { name: "compact", descriptionKey: "commands.compact.description", run: compact },
  {
    name: "model",
    descriptionKey: "commands.model.description",
    run: () => store().requestModelSelectorOpen(),
  },
  {
    name: "clone",
    descriptionKey: "commands.clone.description",
    // A failed clone would otherwise be an unhandled rejection that the user never sees.
    run: () => store().cloneBranch().catch(tellInChat),
    needs: "canClone",
  },
  { name: "new", descriptionKey: "commands.new.description", run: () => store().createNewSession() },
  { name: "task", descriptionKey: "commands.task.description", run: () => store().setTaskLauncherOpen(true) },
  {
    name: "linked-task",
    descriptionKey: "commands.linkedTask.description",
    run: () => store().setLinkedTaskDialog({ view: "start" }),
  },
  {
    name: "new-repo-set",
    descriptionKey: "commands.newRepoSet.description",
    // A null setId stands for a set that doesn't exist yet.
    run: () => store().setLinkedTaskDialog({ view: "edit", setId: null }),
  },
  {
    name: "add-repo",
    descriptionKey: "commands.addRepo.description",
    run: () => store().addRepoToLinkedTask(),
    needs: "inLinkedTask",
  },
  {
    name: "resume",
    descriptionKey: "commands.resume.description",
    run: () => store().setCurrentView("sessions"),
  },
  {
    name: "fork",
    descriptionKey: "commands.fork.description",
    run: () => store().setCurrentView("timeline"),
  },
  {
    name: "settings",
    descriptionKey: "commands.settings.description",
    run: () => store().setCurrentView("settings"),
  },
];

/** The engine's commands and the application's own, as one list. */
export function useCommandCatalog(): { builtins: GuiCommand[]; allCommands: CommandEntry[] } {
  const { t } = useTranslation();
  const agent = useEngineLabel();
  const commands = useAppStore((state) => state.commands);
  // The selectors give plain booleans, so a change elsewhere in the workspace doesn't render this
  // hook again as long as the answer stays the same.
  const canClone = useAppStore((state) => state.oruEngine !== "quon");
  const inLinkedTask = useAppStore((state) => Boolean(state.activeWorkspace?.linkedTask));

  // The result keeps its identity until one of these values changes. useCommandMatches depends on
  // that: a new array at each render would make it search and group again every time.
  return useMemo(() => {
    const situation: Situation = { canClone, inLinkedTask };
    // With the engine "quon", canClone is false and "clone" is left out; outside a linked task the
    // same happens to "add-repo". The needs key is dropped, as it has done its work here.
    const builtins = BUILTINS.filter(({ needs }) => !needs || situation[needs]).map(
      ({ name, descriptionKey, run }) => ({ name, description: t(descriptionKey, { agent }), run }),
    );
    return { builtins, allCommands: withGuiCommands(commands, builtins) };
  }, [t, agent, commands, canClone, inLinkedTask]);
}

/** The commands that match, grouped for display; none without a query. */
export function useCommandMatches(commands: CommandEntry[], query: string | null): GroupedCommands {
  const { t } = useTranslation();
  // Only null counts as having no query. An empty string still goes through filterCommands.
  return useMemo(
    () => groupCommands(query === null ? [] : filterCommands(commands, query), t),
    [commands, query, t],
  );
}
